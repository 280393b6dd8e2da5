/** Events: projects, tasks, drafts, conferences. Each file answers one question. */
import './eventsTables'
import './eventsLists'
import './eventsSearch'
import './eventsTodo'
