import type { PathParameter } from '@zarvo/native-contract/endpoint';
import type { Query as SentQuery } from '@zarvo/native-contract/request-address';

type Nothing = Record<never, never>;

/** Numbers and flags travel in the address as their texts. */
type Sendable<Query> = { [Name in keyof Query]: Query[Name] | number | boolean | null };

/** A part of the call that may be left out when the endpoint needs nothing in it. */
type Part<Name extends string, Value> = [Value] extends [undefined]
  ? Nothing
  : Nothing extends Value
    ? { [Key in Name]?: Value }
    : { [Key in Name]: Value };

/** What a call of an endpoint has to give: `{ parameters: { id }, query: { year: 2025 }, body: bill }`. */
export type EndpointCall<Path extends string, Query, Body> = Part<
  'parameters',
  Record<PathParameter<Path>, string>
> &
  Part<'query', [Query] extends [undefined] ? undefined : Sendable<Query>> &
  Part<'body', Body>;

/** The call as an argument, which may be left out when nothing in it is needed. */
export type CallArgument<Call> = Nothing extends Call ? [call?: Call] : [call: Call];

export interface AnyCall {
  parameters?: Record<string, string>;
  query?: SentQuery;
  body?: unknown;
}
