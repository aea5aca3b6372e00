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
  /** What the portal refuses is an answer, too. */
  askPortal(call: PortalCall, question: PortalQuestion): Promise<PortalAnswer>;
  signIn(identity: string, password: string): Promise<ControlAccount>;
  /** Asked again with the same key, it gives the same answer and costs nothing more. */
  readBill(photos: BillPhotos): Promise<{ id: string; result: PrintedBill }>;
  /** The company's, as all its years have it. */
  readGstin(): Promise<string>;
  correctGstin(gstin: string): Promise<void>;
}

/** Longer than the control service waits for the portal. */
const PATIENCE_MS = 75_000;
/** Other shops' bills may go first. Shorter than the main device waits for its engine when another device asks. */
const PHOTOS_PATIENCE_MS = 170_000;

/** Nobody waits for the answer, but closing the books would. */
const BRIEF_PATIENCE_MS = 5_000;

export function online(access: DeviceAccess): Online {
  return {
    askPortal: (call, body) =>
      ask(access, askGstPortal, { parameters: { call }, headers: deviceHeaders(access), body }),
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
  askPortal: refuseOffline,
  signIn: refuseOffline,
  readBill: refuseOffline,
  readGstin: refuseOffline,
  correctGstin: refuseOffline,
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
    if (error.passing && !error.content) return refuseOffline();
    throw new Refusal(error.status, error.message, error.reason);
  }
}

async function refuseOffline(): Promise<never> {
  const message = "Zarvo's service can't be reached. Check the internet connection.";
  throw new Refusal(502, message, CONTROL_UNREACHABLE);
}
