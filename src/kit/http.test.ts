import { expect, test } from 'vitest'
import { request } from './http'
import { answerRequests } from './testing'

test.each([
  ['json', 200, '{"a":1}', { a: 1 }],
  ['json', 502, '<html>Bad gateway</html>', '<html>Bad gateway</html>'],
  ['text', 200, '{"a":1}', '{"a":1}'],
] as const)('an answer as %s with status %i is handed over', async (responseType, status, body, data) => {
  answerRequests(() => new Response(body, { status }))
  expect(await request({ url: 'http://team/', responseType })).toEqual({ status, data })
})

test('an answer that takes too long is none', async () => {
  answerRequests(
    (_url, { signal }) => new Promise((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason))),
  )
  await expect(request({ url: 'http://team/', timeout: 20 })).rejects.toThrow()
})
