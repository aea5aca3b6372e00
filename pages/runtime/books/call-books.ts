import type { Endpoint } from '@zarvo/native-contract/endpoint';
import { fillPath } from '@zarvo/native-contract/request-address';
import type { AnyCall, CallArgument, EndpointCall } from '../endpoint-call';
import { apiFetch, type BooksRequest } from './books-client';
import { type AskingQuery, lastAnswerOf } from './last-answer';

// How screens call the engine. The endpoint says what goes in and what comes back.

type Manner = Pick<BooksRequest, 'headers' | 'keepalive' | 'quiet' | 'draft' | 'books' | 'answerWithinMs'> & {
  /** The query that shows the answer, as its `queryFn` gets it: it is asked anew once others change what it shows. */
  asking?: AskingQuery | undefined;
};

/** Calls an endpoint of the engine: `callBooks(getInvoice, { parameters: { id } })`. */
export function callBooks<Path extends string, Answer, Query, Body>(
  endpoint: Endpoint<Path, unknown, unknown, Answer, Query, Body>,
  ...call: CallArgument<EndpointCall<Path, Query, Body> & Manner>
): Promise<Answer>;
export function callBooks(endpoint: Endpoint, call?: AnyCall & Manner): Promise<unknown> {
  return send(endpoint, call);
}

/**
 * What a screen shows of the books: `useQuery(booksQuery(getInvoice, { parameters: { id } }))`. It is asked for
 * anew after every change of the books, whichever page made it.
 */
export function booksQuery<Path extends string, Answer, Query, Body>(
  endpoint: Endpoint<Path, unknown, unknown, Answer, Query, Body>,
  ...call: CallArgument<EndpointCall<Path, Query, Body>>
): { queryKey: readonly unknown[]; queryFn: (query?: AskingQuery) => Promise<Answer> };
export function booksQuery(endpoint: Endpoint, call?: AnyCall) {
  const queryKey = [endpoint.path, call];
  const queryFn = (asking?: AskingQuery) => send(endpoint, { ...call, asking });
  return { queryKey, queryFn };
}

/** A change that a screen makes: `useMutation(booksChange(saveBill))`, then `mutate({ body: bill })`. */
export function booksChange<Path extends string, Answer, Query, Body>(
  endpoint: Endpoint<Path, unknown, unknown, Answer, Query, Body>,
): { mutationFn: (call: EndpointCall<Path, Query, Body>) => Promise<Answer> };
export function booksChange(endpoint: Endpoint) {
  return { mutationFn: (call: AnyCall) => send(endpoint, call) };
}

function send({ method, path }: Endpoint, { parameters, asking, ...request }: AnyCall & Manner = {}) {
  const last = asking && lastAnswerOf(asking, JSON.stringify([path, parameters, request.query]));
  return apiFetch(fillPath(path, parameters), { method, last, ...request });
}
