import { ContentClass, EventClass } from '@/model/eventClasses'
import { eventRow } from '../features/events/access'
import type { ContentRow } from '../features/events/tables'
import { addItem } from '../features/events/write'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { addTasks } from './projects'
import type { DemoItem } from './projectTexts'

/** Tasks that were too large for one person, and are projects in small by now. */
const grown: Record<string, Record<string, DemoItem[]>> = {
  '官网与小程序改版 移动端视觉稿': {
    页面: [
      { title: '首页', who: '林可欣', done: true, due: -2 },
      { title: '案例列表与筛选', who: '林可欣', due: 2 },
      { title: '预约咨询', who: '王雨桐', due: 5 },
    ],
  },
  '官网与小程序改版 案例筛选接口': {
    步骤: [
      { title: '行业标签整理', who: '孙浩然', due: -1 },
      { title: '接口联调', who: '孙浩然', due: 8 },
    ],
  },
}

/** A task of one project that another one counts on. */
function referTo(server: TeamServer, task: string, project: string) {
  const { db } = server
  const list = db.get<ContentRow>(
    'SELECT * FROM contentLinks WHERE event = ? AND kind = ?',
    demoId(EventClass.Event, project),
    ContentClass.SubEventList,
  )!
  const event = demoId(EventClass.Event, task)
  addItem(server, { list: list.content, kind: ContentClass.SubEventItemRefer, creator: list.creator, event })
}

export function addDeeperTasks(server: TeamServer) {
  for (const [task, lists] of Object.entries(grown))
    for (const [title, items] of Object.entries(lists))
      addTasks(server, eventRow(server, demoId(EventClass.Event, task))!, title, items)
  referTo(server, '官网与小程序改版 移动端视觉稿', '品牌字体与图标规范')
}
