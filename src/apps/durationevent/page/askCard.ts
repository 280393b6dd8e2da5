import { currentPage } from '@/kit/pages'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

/** Opens a card over the page for what it confirms. Rejects without a reason when the user gives up. */
export const askCard = <Answer>(
  card: string,
  { sender, object, vars, events, container = 'popupAuthContainer' }: CallParams & { container?: string },
) =>
  new Promise<Answer>((confirm, left) =>
    $utils.viewService.popupCard(
      sender ?? currentPage()!,
      { viewPath: `apps/durationevent/cards/${card}`, container },
      { object: object as never, vars: vars as never, events: { ...events, confirm, close: () => left() } },
    ),
  )
