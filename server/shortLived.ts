/** What anybody can make the server remember: it is forgotten after its time, or strangers would fill the memory. */
export class ShortLived<Value> {
  /** the oldest stand first */
  private readonly all = new Map<string, { value: Value; until: number }>()

  constructor(private readonly life: number) {}

  get size() {
    return this.all.size
  }

  get(key: string) {
    const found = this.all.get(key)
    return found && found.until >= Date.now() ? found.value : undefined
  }

  set(key: string, value: Value) {
    const now = Date.now()
    for (const [old, { until }] of this.all) {
      if (until >= now) break
      this.all.delete(old)
    }
    this.all.delete(key)
    this.all.set(key, { value, until: now + this.life })
  }

  delete = (key: string) => this.all.delete(key)
}
