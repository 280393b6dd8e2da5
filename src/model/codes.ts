/**
 * Server codes. Each is written once, with what goes out and what comes back, and is a plain text at run time.
 * Pages call it through the services, the local server answers it through `answer`, and both see the same types.
 * A code that arrives from the server as data (in a menu, say) is a bare text: its result is `unknown`.
 */
declare const wire: unique symbol

export type CodeKind = 'bff' | 'query' | 'func'
export type Code<Kind extends CodeKind, Vars, Result> = string & {
  /** `vars` as a parameter: what stands in for a code mustn't ask for more than the code does */
  readonly [wire]: { kind: Kind; vars: (vars: Vars) => void; result: Result }
}

export type BffCode<Vars = unknown, Result = unknown> = Code<'bff', Vars, Result>
export type QueryCode<Vars = unknown, Row = unknown> = Code<'query', Vars, Row[]>
export type FuncCode<Vars = unknown, Result = unknown> = Code<'func', Vars, Result>

/** What callers put into `vars` of the parameter record; `void` when they put nothing there. */
export type VarsOf<C> = C extends { readonly [wire]: { vars: (vars: infer V) => void } } ? V : unknown
export type ResultOf<C> = C extends { readonly [wire]: { result: infer R } } ? R : unknown

/** A bare text, such as one that came from the server. Typed codes are refused, so that none escapes its own types. */
export type Untyped<S extends string> = S extends { readonly [wire]: unknown } ? never : S
/** A code that can be called without any variables. */
export type Varless<C> = Partial<VarsOf<C>> extends VarsOf<C> ? C : never

/** A BFF action. */
export const bff = <Vars = void, Result = void>(code: string) => code as BffCode<Vars, Result>
/** A query template; `Row` is one row of its result. */
export const query = <Vars = void, Row = unknown>(code: string) => code as QueryCode<Vars, Row>
/** A server function. */
export const func = <Vars = void, Result = void>(code: string) => code as FuncCode<Vars, Result>
