import { expect, test } from 'vitest'
import { pageOf } from './paging'

test.each([
  [{}, [10, 0]],
  [{ from: 20, size: 5 }, [5, 20]],
  [{ from: '20', size: 100_000 }, [50, 20]],
  // SQLite takes a negative limit for none, and refuses fractions
  [{ from: -1, size: -1 }, [10, 0]],
  [{ from: 1.5, size: 2.5 }, [2, 1]],
  [{ from: Infinity, size: 'all' }, [10, Number.MAX_SAFE_INTEGER]],
  [{ from: { idCode: '' }, size: [] }, [10, 0]],
])('%j is the page %j', (asked, page) => {
  expect(pageOf(asked)).toEqual(page)
})
