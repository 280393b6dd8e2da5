import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { getDefaultIcon } from './defaultIcon'

const { Conference, Draft, Meeting, Project, Task } = EventClass

test.each([
  [{ iconImageUrl: 'cover', _thumbnails: ['first'], classCodes: [Project] }, 'cover'],
  [{ iconImageUrl: '', _thumbnails: ['first', 'second'] }, 'first'],
  [{ _thumbnails: [], classCodes: [Draft, Project] }, 'folder.png'],
  [{ classCodes: [Conference] }, 'create_project_folder.png'],
  [{ classCodes: [Draft] }, 'edit_memo_info.png'],
  [{ classCodes: [Meeting] }, 'tabbar_calendar_month_sel.png'],
  [{ classCodes: [Task] }, 'show_project.png'],
])('the picture of %j is %s', (event, picture) => {
  expect(
    getDefaultIcon({ idCode: '', ...event })
      .split('/')
      .at(-1),
  ).toBe(picture)
})
