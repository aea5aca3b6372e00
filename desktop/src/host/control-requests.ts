/*
 * Sends requests to one fixed origin, with headers that say who is asking. The account's token is
 * read at each call, and the device's credential is looked up only when a store is named. Both are
 * in hand before the request leaves, so an unregistered device fails without reaching the network.
 */
import { DEVICE_ID_HEADER, DEVICE_SECRET_HEADER } from '@zarvo/native-contract/headers';
import type { ControlCall } from '@zarvo/native-runtime/native-host';
import { requestJson } from '@zarvo/service/http-client';
import { RequestFailure } from '@zarvo/service/request-failure';
import { launchTrace } from '../launch-trace';
import type { DeviceCredential } from './device-vault';

const TIMEOUT_MS = 25_000;
/** Enough for six photos over a slow line. */
const LARGE_TIMEOUT_MS = 180_000;

/** Calls the control service for the signed-in account and, where a store is named, as this device. */
export class ControlRequests {
  readonly origin: string;
  /**
   * Empty means that no account is signed in, and no `Authorization` header is sent.
   */
  token = '';
  readonly #findCredential: (storeId: string) => Promise<DeviceCredential | null>;

  constructor(origin: string, findCredential: (storeId: string) => Promise<DeviceCredential | null>) {
    this.origin = origin;
    this.#findCredential = findCredential;
  }

  async send<Answer>(route: string, { deviceStore, ...request }: ControlCall = {}): Promise<Answer> {
    // The route is joined to the origin as text, so `..` is refused: it could climb out of
    // `/api/control/`.
    if (!route.startsWith('/api/control/') || route.includes('..')) {
      throw new Error('Invalid control request');
    }
    const headers = {
      ...this.accountHeaders(),
      ...(deviceStore && (await this.#deviceHeaders(deviceStore))),
    };
    // The trace gets neither the store's id nor the query: `/api/control/stores/42/books?x=1`
    // becomes `/api/control/stores/:store/books`.
    const [path = ''] = route.replace(/\/stores\/[^/?]+/, '/stores/:store').split('?');
    const traced = `${request.method ?? 'GET'} ${path}`;
    launchTrace('control-sent', traced);
    try {
      const timeoutMs = request.quietMs ? LARGE_TIMEOUT_MS : TIMEOUT_MS;
      // `headers` and `timeoutMs` follow the spread, so they win over fields of the same name in
      // the request.
      return await requestJson(this.origin + route, { ...request, headers, timeoutMs });
    } catch (error) {
      // Status 0 stands for a request that got no answer. Only that is reworded, with the status
      // kept; refusals by the service pass unchanged.
      if (!(error instanceof RequestFailure) || error.status !== 0) throw error;
      throw new RequestFailure('Unable to reach the Zarvo account service.', 0);
    } finally {
      launchTrace('control-answered', traced);
    }
  }

  accountHeaders(): Record<string, string> {
    return this.token ? { Authorization: `Bearer ${this.token}` } : {};
  }

  async #deviceHeaders(storeId: string): Promise<Record<string, string>> {
    const credential = await this.#findCredential(storeId);
    if (!credential) throw new Error('Register this device first');
    return { [DEVICE_ID_HEADER]: credential.id, [DEVICE_SECRET_HEADER]: credential.secret };
  }
}
