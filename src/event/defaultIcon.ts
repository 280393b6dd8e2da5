import { EventClass } from '@/model/eventClasses'
import type { FollowedEvent } from '@/model/followed'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'

/** An event may be several of these; the first one counts. */
const pictures: [classCode: string, picture: string][] = [
  [EventClass.Project, $utils.skinUtils.getSkinValue('kelbo_de_default_img')],
  [EventClass.Conference, '/static/imgs/create_project_folder.png'],
  [EventClass.Draft, '/static/imgs/edit_memo_info.png'],
  [EventClass.Meeting, '/static/imgs/tabbar/tabbar_calendar_month_sel.png'],
]

/** Its own cover, else the first picture in it, else one for its kind. */
export function getDefaultIcon(event: FollowedEvent) {
  const [, usual = '/static/imgs/show_project.png'] = pictures.find(([classCode]) => isClass(event, classCode)) ?? []
  return event.iconImageUrl || event._thumbnails?.[0] || usual
}
