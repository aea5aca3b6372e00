/*
 * Calls the server's endpoints for the session, the years and the backups, and turns failures into
 * an `ApiError` with a text for the reader. Every request here runs through `callOnline`, which
 * also reports its status and duration. The session lives in the shared query cache: signing in
 * writes it there, and signing out sets it to null, drops the cached years and backups, and tells
 * the other tabs.
 */
import { type NativeBuild, parseBuildRecord } from '@zarvo/native-contract/build-record';
import type { Endpoint } from '@zarvo/native-contract/endpoint';
import * as online from '@zarvo/native-contract/online/online';
import { fillPath, withQuery } from '@zarvo/native-contract/request-address';
import { isRecord } from '@zarvo/values/record';
import { toast } from '~/kit/toast/toast';
import { reportRequest } from '~/runtime/analytics/request-telemetry';
import { ApiError, errorMessage } from '~/runtime/books/api-error';
import { queryClient } from '~/runtime/books/query-cache';
import type { AnyCall, CallArgument, EndpointCall } from '~/runtime/endpoint-call';

// The calls to the server that the pages come from in a plain browser. Its cookie says who reads.

const FAILURES: Record<number, string> = {
  401: 'Sign in again.',
  404: 'This backup is not available to you.',
  429: 'Too many attempts. Wait a minute and try again.',
};

/** Calls an endpoint of that server: `callOnline(readSnapshot, { parameters: { backup } })`. */
function callOnline<Path extends string, Answer, Query, Body>(
  endpoint: Endpoint<Path, unknown, unknown, Answer, Query, Body>,
  ...call: CallArgument<EndpointCall<Path, Query, Body>>
): Promise<Answer>;
/**
 * The signature above ties parameters, query, body and answer to the endpoint for the callers;
 * this one handles them as plain values.
 */
async function callOnline(
  { method, path }: Endpoint,
  { parameters, query, body }: AnyCall = {},
): Promise<unknown> {
  const url = withQuery(fillPath(path, parameters), query);
  const sentAt = performance.now();
  // The time runs until this is called: for a success before the body is read, for a refused
  // request after its message has been read.
  const report = (status: number, message?: string) =>
    reportRequest({
      service: 'online',
      method,
      url,
      status,
      ms: performance.now() - sentAt,
      ...(message !== undefined && { message }),
    });
  // `fetch` rejects when no answer arrives, not for a status such as 404, so null here means that
  // there is no response at all.
  const response = await fetch(url, {
    method,
    credentials: 'same-origin',
    cache: 'no-store',
    ...(body !== undefined && {
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    }),
  }).catch(() => null);
  if (!response) {
    const message = 'Unable to reach Zarvo Online. Check the connection and try again.';
    report(0, message);
    // Status 0 stands for no answer, which keeps a lost connection from looking like a 401 to
    // `isSignedOut`.
    throw new ApiError(0, message);
  }
  const { status } = response;
  if (!response.ok) {
    const told: unknown = await response.json().catch(() => null);
    // The server's own message wins, then the text for the status. A 500 without a readable
    // message gives "Zarvo Online could not answer (500)."
    const message =
      (isRecord(told) && typeof told.message === 'string' && told.message) ||
      (FAILURES[status] ?? `Zarvo Online could not answer (${status}).`);
    // A visitor who isn't signed in is nothing out of the ordinary, and isn't reported as a failure.
    const isVisitor = status === 401 && method === 'GET' && path === online.readOnlineSession.path;
    if (!isVisitor) report(status, message);
    throw new ApiError(status, message);
  }
  report(status);
  // A 204 has no body, and parsing it as JSON would reject.
  return status === 204 ? undefined : response.json();
}

const SIGN_OUTS = 'zarvo-online-sign-outs';

export const onlineSessionKey = ['online-session'];
export const onlineLedgersKey = ['online-ledgers'];
export const onlineBackupsKey = ['online-backups'];

/** Who reads; null for a visitor who isn't signed in. */
export async function getOnlineSession(): Promise<online.OnlineSession | null> {
  try {
    // The `await` is needed: without it a rejected call would pass by this `catch`, and a visitor
    // would get an error instead of null.
    return await callOnline(online.readOnlineSession);
  } catch (error) {
    if (isSignedOut(error)) return null;
    throw error;
  }
}

export async function onlineSignIn(email: string, password: string): Promise<online.OnlineSession> {
  const session = await callOnline(online.signInOnline, { body: { email, password } });
  // Whoever reads the session from the cache sees the new one at once, without another request.
  queryClient.setQueryData(onlineSessionKey, session);
  return session;
}

/**
 * Signs the reader out and answers whether that succeeded. Only the server can do it: nobody should leave a borrowed
 * computer in the belief that it has.
 */
export async function onlineSignOut(): Promise<boolean> {
  try {
    await callOnline(online.signOutOnline);
  } catch (error) {
    toast.error(`You are still signed in. ${errorMessage(error)}`);
    return false;
  }
  // Runs after the server has agreed; a failed call has already returned, with the cache
  // untouched.
  forgetOnlineSession();
  const otherTabs = new BroadcastChannel(SIGN_OUTS);
  otherTabs.postMessage(null);
  otherTabs.close();
  return true;
}

/** Calls back when the reader has signed out in another tab of this browser. */
export function watchSignOuts(listener: () => void): () => void {
  const otherTabs = new BroadcastChannel(SIGN_OUTS);
  otherTabs.addEventListener('message', listener);
  // The caller has to call this when done, since the channel listens until it is closed.
  return () => otherTabs.close();
}

/**
 * The session is set to null and not removed, since null says that nobody is signed in, while a
 * missing entry would mean that it isn't known yet. The other keys work as prefixes, so the
 * backups of every year go, too.
 */
function forgetOnlineSession(): void {
  queryClient.setQueryData(onlineSessionKey, null);
  queryClient.removeQueries({ queryKey: onlineLedgersKey });
  queryClient.removeQueries({ queryKey: onlineBackupsKey });
}

export async function getOnlineVersion(): Promise<NativeBuild | null> {
  return parseBuildRecord(await callOnline(online.readOnlineVersion));
}

export async function listOnlineLedgers(): Promise<online.OnlineLedger[]> {
  return (await callOnline(online.listOnlineLedgers)).items ?? [];
}

export function listOnlineBackups(ledger: string, cursor = ''): Promise<online.OnlineBackupPage> {
  // An empty cursor asks for the first page and is passed on as undefined, not as an empty
  // `before`.
  return callOnline(online.listOnlineBackups, {
    parameters: { ledger },
    query: { before: cursor || undefined },
  });
}

export function openSnapshot(backup: string): Promise<online.SnapshotState> {
  return callOnline(online.openSnapshot, { parameters: { backup } });
}

export function getSnapshot(backup: string): Promise<online.SnapshotState> {
  return callOnline(online.readSnapshot, { parameters: { backup } });
}

export function isSignedOut(error: unknown): boolean {
  return error instanceof ApiError && error.status === 401;
}
