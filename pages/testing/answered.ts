import type { Collections } from '@zarvo/native-contract/books/records/records';
import { type Endpoint, endpoint, type PathParameter } from '@zarvo/native-contract/endpoint';
import type { HttpAnswer, HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import {
  type Call,
  checkedCall,
  type Reply,
  type Route,
  refusalAnswer,
  route,
  routeFinder,
} from '@zarvo/service/routes';

// The engine as a test of the pages has it: it finds and checks calls as the engine does, and answers what the test says.

export type Answered = Route<null>;

type Given<Answer> = Answer | Reply | Refusal;
type CallOf<Path extends string, Query, Body> = Call<Record<PathParameter<Path>, string>, Query, Body, null>;

/**
 * What the engine answers a call: `answered(listAccounts, [ravi])`, or a function of the call that gives it. A refusal
 * is given in place of the answer: `new Refusal(500, 'The books are busy.')`.
 */
export function answered<Path extends string, Query, Body, Answer>(
  endpoint: Endpoint<Path, Query, Body, Answer>,
  answer:
    | Given<NoInfer<Answer>>
    | ((call: CallOf<Path, Query, Body>) => Given<NoInfer<Answer>> | Promise<Given<NoInfer<Answer>>>),
): Answered {
  return route(endpoint, async (call: CallOf<Path, Query, Body>) => {
    const given = answer instanceof Function ? await answer(call) : answer;
    if (given instanceof Refusal) throw given;
    return given;
  });
}

/** An answer that comes once the test says so: `answered(listItems, () => items.promise)`, and `items.resolve([])`. */
export function lateAnswer<Answer = void>(): { promise: Promise<Answer>; resolve: (answer: Answer) => void } {
  let resolve = (_: Answer) => {};
  const promise = new Promise<Answer>(come => {
    resolve = come;
  });
  return { promise, resolve };
}

type Records<Name extends keyof Collections> = Collections[Name][] | Refusal;

/** The records of one of the lists that many screens choose from: `recorded('account_types', [customer])`. */
export function recorded<Name extends keyof Collections>(
  collection: Name,
  answer: Records<Name> | (() => Records<Name> | Promise<Records<Name>>),
): Answered {
  const records = endpoint('GET', `/api/collections/${collection}/records`).answers<{
    items: Collections[Name][];
  }>();
  return answered(records, async () => {
    const given = answer instanceof Function ? await answer() : answer;
    return given instanceof Refusal ? given : { items: given };
  });
}

interface Heard {
  endpoint: Endpoint;
  request: HttpRequest;
  parameters: Record<string, string>;
}

export class AnsweringEngine {
  readonly #find: ReturnType<typeof routeFinder<Answered>>;
  readonly #heard: Heard[] = [];

  /** Of two answers to the same calls the first one counts. */
  constructor(answers: Answered[]) {
    this.#find = routeFinder(answers);
  }

  /** Null for a call that nothing answers. */
  async answer(request: HttpRequest): Promise<HttpAnswer | null> {
    const found = this.#found(request);
    if (!found) return null;
    const { route: answering, parameters } = found;
    this.#heard.push({ endpoint: answering.endpoint, request, parameters });
    try {
      return await answering.answer(request, parameters, null);
    } catch (error) {
      if (error instanceof Refusal) return refusalAnswer(error);
      throw error;
    }
  }

  /** In place of `fetch`; null for a call that nothing answers. */
  async fetch(
    address: string,
    { method = 'GET', headers, body }: RequestInit = {},
  ): Promise<Response | null> {
    const { pathname, search } = new URL(address, location.href);
    const told = await this.answer({
      method,
      url: pathname + search,
      headers: Object.fromEntries(new Headers(headers)),
      body: new TextEncoder().encode(typeof body === 'string' ? body : ''),
      caller: '',
    });
    return told && new Response(told.body.length ? told.body.slice() : null, { status: told.status });
  }

  /** What was asked of an endpoint that has an answer, in its order. */
  sent<Path extends string, Query, Body>(
    endpoint: Endpoint<Path, Query, Body>,
  ): Omit<CallOf<Path, Query, Body>, 'context'>[] {
    const calls = this.#heard.filter(heard => heard.endpoint === endpoint);
    return calls.map(({ request, parameters: given }) => {
      const { parameters, query, body } = checkedCall(endpoint, request, given, null);
      return { parameters, query, body, request };
    });
  }

  #found({ method, url }: HttpRequest) {
    try {
      return this.#find(method, url);
    } catch {
      return null;
    }
  }
}
