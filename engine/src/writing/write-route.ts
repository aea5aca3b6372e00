import type { Endpoint, PathParameter } from '@zarvo/native-contract/endpoint';
import type { BooksDatabase } from '@zarvo/service/database';
import type { HttpAnswer, HttpRequest } from '@zarvo/service/http-message';
import { type Call, checkedCall, type Reply, resultAnswer } from '@zarvo/service/routes';
import type { Online } from '../outside/online';
import type { Actor } from './actor';
import type { Change } from './change';
import type { Unlocks } from './unlocks';

export interface ErrandContext {
  /** For looking things up; rows are written through the change alone. */
  database: BooksDatabase;
  actor: Actor;
  now: Date;
  unlocks: Unlocks;
  online: Online;
  /** Saves what must stand whatever becomes of the errand, such as what another service is about to do. */
  saveNow(make: (change: Change, now: Date) => void): void;
}

interface WriteContext extends ErrandContext {
  change: Change;
}

export interface WriteRoute {
  endpoint: Endpoint;
  /**
   * The operation's name in the request log, such as "createAccount"; null keeps it out, as with drafts. What others
   * would ask about is named even where it changes nothing, such as a print at the main device.
   */
  action: string | null;
  /**
   * Whether the route asks for the admin PIN, as all do that change or delete saved work or set up the books. New entries,
   * drafts and prints don't. What shows only once a save is made asks whatever stands here, see `changesSavedWork`.
   */
  asksPin: boolean;
  /** Checks the input and gives the change to make, which then runs in one step. */
  prepare(
    request: HttpRequest,
    parameters: Record<string, string>,
    context: ErrandContext,
  ): Promise<(change: Change) => HttpAnswer>;
}

type PinChoice = Pick<WriteRoute, 'asksPin'>;

type Given<Path extends string> = Record<PathParameter<Path>, string>;

/** Binds a contract to a change of the books: all of it is saved together with its answer, or nothing is. */
export function writeRoute<Path extends string, Query, Body, Answer>(
  action: string | null,
  endpoint: Endpoint<Path, Query, Body, Answer>,
  { asksPin }: PinChoice,
  handle: (call: Call<Given<Path>, Query, Body, WriteContext>) => Answer | Reply,
): WriteRoute {
  return {
    action,
    asksPin,
    endpoint: endpoint as Endpoint,
    async prepare(request, parameters, context) {
      const call = checkedCall(endpoint, request, parameters, context);
      return change => resultAnswer(handle({ ...call, context: { ...context, change } }));
    },
  };
}

/**
 * For a change that something slow comes before, such as another service's answer: nobody else's save waits for
 * that. The function returns the change to make.
 */
export function errandRoute<Path extends string, Query, Body, Answer>(
  action: string | null,
  endpoint: Endpoint<Path, Query, Body, Answer>,
  { asksPin }: PinChoice,
  run: (call: Call<Given<Path>, Query, Body, ErrandContext>) => Promise<(change: Change) => Answer | Reply>,
): WriteRoute {
  return {
    action,
    asksPin,
    endpoint: endpoint as Endpoint,
    async prepare(request, parameters, context) {
      const make = await run(checkedCall(endpoint, request, parameters, context));
      return change => resultAnswer(make(change));
    },
  };
}
