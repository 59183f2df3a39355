-- The game asks the player through this: whether to leave, or to start again after an update. More arguments tell what
-- the answers do. As long as there are no windows, the question is only printed.
NotifyPopup = {}

function NotifyPopup.Show(title, text)
    print(title or "", text or "")
end
