import type { InjectionKey, ShallowRef } from 'vue'

/** Where a page's bar stands. */
export const BAR: InjectionKey<Readonly<ShallowRef<HTMLElement | null>>> = Symbol('bar')
