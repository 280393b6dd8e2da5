// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { hearVoices } from '@/kit/testing'
import { deleteEvent, newEvent, setEventTitle } from '@/model/eventCodes'
import { actAs } from '@/services/testing'
import { startTeam } from '../../../../server/testTeam'
import { keepParked, parked } from './stations'
import { useStation } from './useStation'

const team = startTeam()

test.each(['move', 'copy', 'refer'] as const)(
  'what is gone holds up no other that is to %s, and is named',
  async way => {
    const { toasts } = hearVoices()
    actAs(team, '周敏')
    const [gone, task, target] = await Promise.all([1, 2, 3].map(() => team.call('周敏', newEvent, { vars: {} })))
    await team.call('周敏', setEventTitle, { object: { idCode: task!.idCode, title: '花艺' } })
    await team.call('周敏', deleteEvent, { object: gone! })
    keepParked('events', [
      { idCode: gone!.idCode, title: '横幅' },
      { idCode: task!.idCode, title: '花艺' },
    ])
    const answers: string[] = []
    const station = useStation('events', target!, name => answers.push(name))
    for (const entry of station.entries.value) station.choose(entry)
    await station[way]()
    expect(toasts).toEqual(['横幅 不存在或没有权限查看'])
    expect([answers, parked('events').map(({ title }) => title)]).toEqual([['confirm'], ['横幅']])
  },
)
