/**
 * Tests happen on a Monday morning of the team, whenever they run: so dates in them never go by, and the demo team's day
 * has just begun. NOW, such as 2027-01-31T23:30+08:00, tries another moment.
 */
import { putClockAhead } from './clock.mjs'

putClockAhead(Date.parse(process.env.NOW ?? '2026-12-28T10:00+08:00') - Date.now())
