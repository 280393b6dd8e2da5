/** Looks each thing up once, since what is answered together shares parents and people. */
export function memoized<Value>(find: (key: string) => Value) {
  const found = new Map<string, Value>()
  return (key: string) => {
    if (!found.has(key)) found.set(key, find(key))
    return found.get(key)!
  }
}
