/*
 * Binds endpoint contracts to handlers and picks the handler for a request. A finder prepares its
 * patterns once, then compares each request by path, method and query choices, in that order. The
 * route it finds checks query and body before its handler runs, and turns the result into an HTTP
 * answer. Whatever doesn't fit is thrown as a Refusal, which refusalAnswer makes into JSON.
 */
import type { Endpoint, PathParameter } from '@zarvo/native-contract/endpoint';
import {
  emptyAnswer,
  type HttpAnswer,
  type HttpRequest,
  jsonAnswer,
  pathOf,
  withSaveWord,
} from './http-message';
import { Refusal } from './refusal';
import { checked } from './refused-value';

/**
 * The parameters are decoded pieces of the path and stay strings; query and body are what their
 * checks gave, or undefined where the endpoint has no check for them.
 */
export interface Call<Parameters, Query, Body, Context> {
  parameters: Parameters;
  query: Query;
  body: Body;
  request: HttpRequest;
  context: Context;
}

/**
 * Leaves out the types of query, body and answer, so that routes of different endpoints fit into
 * one list.
 */
export interface Route<Context> {
  endpoint: Endpoint;
  answer(request: HttpRequest, parameters: Record<string, string>, context: Context): Promise<HttpAnswer>;
}

/** An answer that isn't JSON, or needs a status or headers of its own. */
export class Reply {
  constructor(readonly answer: HttpAnswer) {}
}

/** Binds a contract to the function that carries it out; the function sees checked input only. */
export function route<Path extends string, Query, Body, Answer, Context>(
  endpoint: Endpoint<Path, Query, Body, Answer>,
  handle: (
    call: Call<Record<PathParameter<Path>, string>, Query, Body, Context>,
  ) => Answer | Reply | Promise<Answer | Reply>,
): Route<Context> {
  return {
    endpoint: endpoint as Endpoint,
    async answer(request, parameters, context) {
      // The check runs inside the async method, so a refusal reaches the caller as a rejected
      // promise and the handler isn't called.
      return resultAnswer(await handle(checkedCall(endpoint, request, parameters, context)));
    },
  };
}

/** What a request asks of an endpoint; refuses what the contract doesn't allow. */
export function checkedCall<Path extends string, Query, Body, Context>(
  endpoint: Endpoint<Path, Query, Body>,
  request: HttpRequest,
  parameters: Record<string, string>,
  context: Context,
): Call<Record<PathParameter<Path>, string>, Query, Body, Context> {
  // Without a check for it, a query or body that was sent all the same is dropped, not refused.
  return {
    parameters: parameters as Record<PathParameter<Path>, string>,
    query: endpoint.query ? checked(endpoint.query, readQuery(request.url)) : (undefined as Query),
    body: endpoint.body ? checked(endpoint.body, readJson(request.body)) : (undefined as Body),
    request,
    context,
  };
}

export function resultAnswer(result: unknown): HttpAnswer {
  // Has to come first: a Reply is an object too and would otherwise be sent as JSON itself.
  if (result instanceof Reply) return result.answer;
  // Only undefined gives an empty answer; null goes out as JSON with status 200.
  return result === undefined ? emptyAnswer() : jsonAnswer(200, result);
}

interface FoundRoute<Found> {
  route: Found;
  parameters: Record<string, string>;
}

/**
 * Finds the route of a request; a plain segment wins over a parameter or a rest in the same place. One address can
 * have many routes, each for its own choices: "/reports?kind=stock" and "/reports?kind=sales&by=day".
 */
export function routeFinder<Found extends { endpoint: Pick<Endpoint, 'method' | 'path'> }>(routes: Found[]) {
  // Fewest parameters first, then the longer pattern; where both are equal, the order of the given
  // list stays, as the sort is stable. "/items/new" with none is thus tried before "/items/:id"
  // with one.
  const patterns = routes
    .map(entry => ({
      entry,
      segments: pathSegments(entry.endpoint.path),
      choices: Object.entries(readQuery(entry.endpoint.path)),
    }))
    .sort(
      (a, b) =>
        countParameters(a.segments) - countParameters(b.segments) || b.segments.length - a.segments.length,
    );

  return (method: string, url: string): FoundRoute<Found> => {
    const segments = pathSegments(url);
    const given = readQuery(url);
    // Holds the closest miss so far: 404 gives way to 405, and either to 400. A later 400 replaces
    // an earlier one. With the kinds "stock" and "sales" by day or month,
    // "/reports?kind=sales&by=week" first misses on kind "sales", then on by "week", and the user
    // reads the latter.
    let refusal = new Refusal(404, 'There is nothing at this address.');
    for (const { entry, segments: pattern, choices } of patterns) {
      const parameters = matchSegments(pattern, segments);
      if (!parameters) continue;
      if (entry.endpoint.method === method) {
        // Only the names in the route's own address are compared, so further query values do no
        // harm here. The first that differs is the one to be named.
        const other = choices.find(([name, wanted]) => given[name] !== wanted)?.[0];
        if (other === undefined) return { route: entry, parameters };
        refusal = new Refusal(400, `There is no ${other} "${given[other] ?? ''}" at this address.`);
      } else if (refusal.status === 404) {
        refusal = new Refusal(405, 'This address does not take that kind of request.');
      }
    }
    throw refusal;
  };
}

/**
 * Code and data appear in the body only where they are set; the save word isn't part of the body
 * and is added to the finished answer.
 */
export function refusalAnswer({ status, message, code, data, save }: Refusal): HttpAnswer {
  const answer = jsonAnswer(status, { message, ...(code && { code }), ...(data && { data }) });
  return save ? withSaveWord(answer, save) : answer;
}

function countParameters(segments: string[]): number {
  return segments.filter(segment => /^[:*]/.test(segment)).length;
}

export function pathSegments(url: string): string[] {
  try {
    // Split before decoding: an escaped slash then stays within its segment, so "a%2Fb" is one
    // segment "a/b" and not two. A malformed escape makes decodeURIComponent throw, which ends as
    // a 400.
    return pathOf(url).split('/').map(decodeURIComponent);
  } catch {
    throw new Refusal(400, 'The address cannot be read.');
  }
}

function matchSegments(pattern: string[], segments: string[]): Record<string, string> | null {
  const rest = pattern.at(-1);
  if (rest?.startsWith('*')) {
    const start = pattern.length - 1;
    const parameters = matchSegments(pattern.slice(0, start), segments.slice(0, start));
    const value = segments.slice(start).join('/');
    return parameters && value ? { ...parameters, [rest.slice(1)]: value } : null;
  }
  if (pattern.length !== segments.length) return null;
  const parameters: Record<string, string> = {};
  for (const [index, part] of pattern.entries()) {
    const segment = segments[index] ?? '';
    if (part.startsWith(':')) {
      // "/items/" must not be taken for an item whose id is empty.
      if (segment === '') return null;
      parameters[part.slice(1)] = segment;
    } else if (part !== segment) return null;
  }
  return parameters;
}

/** An empty value is the same as none; of a repeated name the last value counts. */
function readQuery(url: string): Record<string, string> {
  const start = url.indexOf('?');
  if (start < 0) return {};
  const entries = [...new URLSearchParams(url.slice(start + 1))];
  return Object.fromEntries(entries.filter(([, value]) => value !== ''));
}

function readJson(body: Uint8Array): unknown {
  // Leaves it to the endpoint's check whether a body may be absent.
  if (body.length === 0) return undefined;
  try {
    // With fatal, bytes that aren't UTF-8 throw instead of turning into replacement characters
    // that would pass as text.
    return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(body));
  } catch {
    throw new Refusal(400, 'The request is not readable.');
  }
}
