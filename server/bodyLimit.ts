import type { Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { Refusal } from './answers'
import { refusal } from './protocol'
import type { TeamServer } from './teamServer'

/** Files come another way, so that no text is as long. It would all lie in memory. */
const MOST_BYTES = 32 * 1024 * 1024

/** Whoever still sends would lose the answer with the connection, so what he sends is taken and thrown away first. */
async function takeRest({ req }: Context) {
  const { body } = req.raw
  if (body && !body.locked) await body.pipeTo(new WritableStream()).catch(() => {})
}

export const limitBody = (server: TeamServer) =>
  bodyLimit({
    maxSize: MOST_BYTES,
    onError: async context => {
      await takeRest(context)
      return context.json(refusal(new Refusal('内容过大'), server))
    },
  })
