import type { Endpoint, PathParameter } from '@zarvo/native-contract/endpoint';
import type { HttpRequest } from '@zarvo/service/http-message';
import { type Call, type Reply, type Route, route } from '@zarvo/service/routes';
import type { Control, ControlCall } from './control';

/** Finds out by its headers alone who sends a request, and refuses whoever may not. */
type FindCaller<Caller> = (control: Control, request: HttpRequest, store: string) => Caller;

export interface ControlRoute extends Route<ControlCall> {
  /** Refuses whoever may not send this request, before its body is read. */
  admit(control: Control, request: HttpRequest, parameters: Record<string, string>): void;
}

interface CallOf<Path extends string, Query, Body, Caller>
  extends Call<Record<PathParameter<Path>, string>, Query, Body, ControlCall> {
  caller: Caller;
}

/** Binds a contract to the function that carries it out, for callers that `findCaller` lets pass. */
export function openTo<Caller, Path extends string, Query, Body, Answer>(
  findCaller: FindCaller<Caller>,
  endpoint: Endpoint<Path, Query, Body, Answer>,
  handle: (call: CallOf<Path, Query, Body, Caller>) => Answer | Reply | Promise<Answer | Reply>,
): ControlRoute {
  const find = (control: Control, request: HttpRequest, { store = '' }: Record<string, string>) =>
    findCaller(control, request, store);
  return {
    // The caller is looked at again with the body there: a long one takes minutes, in which a device may have been
    // removed.
    ...route(endpoint, (call: Call<Record<PathParameter<Path>, string>, Query, Body, ControlCall>) =>
      handle({ ...call, caller: find(call.context, call.request, call.parameters) }),
    ),
    admit: find,
  };
}

/** Lets everybody pass, for calls of those who have no sign-in yet. */
export const anybody = () => null;
