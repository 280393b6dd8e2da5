const USUAL_MS = 10
const usual = JSON.stringify(Array.from({ length: 1000 }, (_, n) => ({ idCode: n, title: '事项', more: [n] })))

async function millisecondsOf(work: () => unknown) {
  const before = process.cpuUsage()
  await work()
  const { user, system } = process.cpuUsage(before)
  return (user + system) / 1000
}

const usualWork = () => {
  for (let n = 0; n < 40; n++) JSON.parse(usual)
}

/**
 * The milliseconds that something works on a quiet machine. Something usual is done right after, and tells how much slower
 * this machine is by now.
 */
export async function workOf(work: () => unknown) {
  const worked = await millisecondsOf(work)
  return worked * Math.min(1, USUAL_MS / (await millisecondsOf(usualWork)))
}
