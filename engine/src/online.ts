import type { ControlAccount } from '@zarvo/native-contract/bridge';
import { signInWithPassword } from '@zarvo/native-contract/control/accounts';
import {
  askGstPortal,
  type PortalAnswer,
  type PortalCall,
  type PortalQuestion,
} from '@zarvo/native-contract/control/gst-portal';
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
}

/** Longer than the control service waits for the portal. */
const PATIENCE_MS = 75_000;

export function online(access: DeviceAccess): Online {
  return {
    askPortal: (call, body) =>
      ask(access, askGstPortal, { parameters: { call }, headers: deviceHeaders(access), body }),
    async signIn(identity, password) {
      const body = { identity, password };
      const { token, record } = await ask(access, signInWithPassword, { body });
      return { token, userId: record.id, email: record.email };
    },
  };
}

/** For books that no device has opened, such as those of tests. */
export const OFFLINE: Online = { askPortal: refuseOffline, signIn: refuseOffline };

interface Question {
  parameters?: Record<string, string>;
  headers?: Record<string, string>;
  body: object;
}

async function ask<Path extends string, Answer>(
  access: DeviceAccess,
  { method, path }: Endpoint<Path, unknown, unknown, Answer>,
  { parameters, ...request }: Question,
): Promise<Answer> {
  const address = controlAddress(access, path, parameters);
  try {
    return await requestJson<Answer>(address, { method, ...request, timeoutMs: PATIENCE_MS });
  } catch (error) {
    if (!(error instanceof RequestFailure)) throw error;
    if (error.status === 0) return refuseOffline();
    throw new Refusal(error.status, error.message, error.reason);
  }
}

async function refuseOffline(): Promise<never> {
  throw new Refusal(502, 'The control service cannot be reached. Check the network.');
}
