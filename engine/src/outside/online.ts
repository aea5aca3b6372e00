import { CONTROL_UNREACHABLE } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { ControlAccount } from '@zarvo/native-contract/bridge';
import { signInWithPassword } from '@zarvo/native-contract/control/accounts';
import { type BillPhotos, type PrintedBill, readBillPhotos } from '@zarvo/native-contract/control/bill-reads';
import {
  askGstPortal,
  type PortalAnswer,
  type PortalCall,
  type PortalQuestion,
} from '@zarvo/native-contract/control/gst-portal';
import { correctStoreGstin, readStoreGstin } from '@zarvo/native-contract/control/stores';
import type { Endpoint } from '@zarvo/native-contract/endpoint';
import { requestJson } from '@zarvo/service/http-client';
import { Refusal } from '@zarvo/service/refusal';
import { RequestFailure } from '@zarvo/service/request-failure';
import { controlAddress, type DeviceAccess, deviceHeaders } from './control-client';

/** What others answer over the network while somebody waits; the control service stands in between. */
export interface Online {
  /** What the portal refuses is an answer, too; see `neverReachedPortal` for its failures. */
  askPortal(call: PortalCall, question: PortalQuestion): Promise<PortalAnswer>;
  signIn(identity: string, password: string): Promise<ControlAccount>;
  /** Asked again with the same key, it gives the same answer and costs nothing more. */
  readBill(photos: BillPhotos): Promise<{ id: string; result: PrintedBill }>;
  /** The company's, as all its years have it. */
  readGstin(): Promise<string>;
  correctGstin(gstin: string): Promise<void>;
}

const PATIENCE_MS = 75_000;
/** What a question to the portal takes longer by the way over the control service. */
const DETOUR_MS = 1000;
/** Other shops' bills may go first. Shorter than the main device waits for its engine when another device asks. */
const PHOTOS_PATIENCE_MS = 170_000;

/** Nobody waits for the answer, but closing the books would. */
const BRIEF_PATIENCE_MS = 5_000;

export function online(access: DeviceAccess): Online {
  return {
    askPortal: (call, body) =>
      ask(access, askGstPortal, {
        parameters: { call },
        headers: deviceHeaders(access),
        body,
        timeoutMs: body.patience_ms ? body.patience_ms + DETOUR_MS : PATIENCE_MS,
      }),
    async signIn(identity, password) {
      const body = { identity, password };
      const { token, record } = await ask(access, signInWithPassword, { body });
      return { token, userId: record.id, email: record.email };
    },
    readBill: body =>
      ask(access, readBillPhotos, { headers: deviceHeaders(access), body, timeoutMs: PHOTOS_PATIENCE_MS }),
    async readGstin() {
      const question = { headers: deviceHeaders(access), timeoutMs: BRIEF_PATIENCE_MS };
      return (await ask(access, readStoreGstin, question)).gstin;
    },
    correctGstin: gstin =>
      ask(access, correctStoreGstin, { headers: deviceHeaders(access), body: { gstin } }),
  };
}

/** For books that no device has opened, such as those of tests. */
export const OFFLINE: Online = {
  askPortal: () => refuseOffline(false),
  signIn: () => refuseOffline(false),
  readBill: () => refuseOffline(false),
  readGstin: () => refuseOffline(false),
  correctGstin: () => refuseOffline(false),
};

interface Question {
  parameters?: Record<string, string>;
  headers?: Record<string, string>;
  body?: object;
  timeoutMs?: number;
}

async function ask<Path extends string, Answer>(
  access: DeviceAccess,
  { method, path }: Endpoint<Path, unknown, unknown, Answer>,
  { parameters, ...request }: Question,
): Promise<Answer> {
  const address = controlAddress(access, path, parameters);
  try {
    return await requestJson<Answer>(address, { method, timeoutMs: PATIENCE_MS, ...request });
  } catch (error) {
    if (!(error instanceof RequestFailure)) throw error;
    // What stands before the service, such as a proxy, says nothing of its own when the service is away.
    if (error.passing && !error.content) return refuseOffline(error.isSent);
    throw new Refusal(error.status, error.message, error.reason);
  }
}

/** With another status where the service can't have got the request. */
async function refuseOffline(isSent: boolean): Promise<never> {
  const message = "Zarvo's service can't be reached. Check the internet connection.";
  throw new Refusal(isSent ? 502 : 503, message, CONTROL_UNREACHABLE);
}

/** Whether the portal has certainly not got a request that failed: the service refused it, or no line came about. */
export function neverReachedPortal(error: unknown): boolean {
  return error instanceof Refusal && [401, 403, 503].includes(error.status);
}
