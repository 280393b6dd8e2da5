// Loaded anew before each file of roads, while the harness stays.
import { afterAll, beforeAll, beforeEach } from 'vitest'
import { beginRoad, beginRoads, endRoads } from './harness'

beforeAll(beginRoads)
afterAll(endRoads)
beforeEach(beginRoad)
