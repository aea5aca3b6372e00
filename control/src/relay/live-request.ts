import { readBill } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { LIVE_REFUSALS, type LiveRefusal, type SaveFate } from '@zarvo/native-contract/control/live-refusals';
import {
  ADMIN_UNLOCK_HEADER,
  headerOf,
  READ_FROM_HEADER,
  REQUEST_ID_HEADER,
} from '@zarvo/native-contract/headers';
import { isRequestId } from '@zarvo/native-contract/identifier';
import { forwardable, type RelayJob, type RelayResult } from '@zarvo/native-contract/relay-job';
import { isAddressOf } from '@zarvo/native-contract/request-address';
import { type HttpAnswer, type HttpRequest, withSaveWord } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import type { Sender } from '../accounts/access';
import { callerAddress } from '../accounts/caller-network';
import { requireLedger } from '../backups/backups';
import type { Control } from '../control';
import { newId } from '../secrets';
import { holdsLease, readStore } from '../stores';
import type { YearRelay } from './year-relay';

/** The longest answer in Base64; what the main device sends is shorter. */
const MAX_ANSWER_CHARACTERS = 16 * 1024 * 1024;

interface Year {
  store: string;
  ledger: string;
}

export function findYearRelay(control: Control, { store, ledger }: Year): YearRelay {
  requireLedger(control, store, ledger);
  return control.relay.year(store, ledger);
}

/** Does a part of the way to the books. Whoever refuses there without saying what became of the save has said this. */
export async function refusing<Done>(save: SaveFate, work: () => Promise<Done>): Promise<Done> {
  try {
    return await work();
  } catch (error) {
    if (!(error instanceof Refusal) || error.save) throw error;
    throw new Refusal(error.status, error.message, error.code, error.data, save);
  }
}

/**
 * Has the store's main device answer a request to its engine. What is refused here may have been saved by an earlier
 * attempt, so that no sentence says that it wasn't.
 */
export async function answerThroughMainDevice(
  control: Control,
  sender: Sender,
  year: Year,
  request: HttpRequest,
): Promise<HttpAnswer> {
  const { relay, job, keeper } = readyJob(control, sender, year, request);
  return refusing('unknown', async () => {
    const outcome = await relay.send(job);
    switch (outcome.kind) {
      case 'answered':
        return withSaveWord(engineAnswer(outcome.result, keeper), 'answered');
      case 'withdrawn':
        throw refusal(
          'PRIMARY_NOT_DELIVERED',
          `${keeper} could not be reached in time and did not get this. Try again in a moment.`,
        );
      case 'unanswered':
        throw refusal(
          'PRIMARY_NOT_ANSWERED',
          `${keeper} hasn't answered yet. ${request.method === 'GET' ? 'Try again in a moment.' : 'Check whether this was saved before you enter it again.'}`,
        );
    }
  });
}

function refusal(code: LiveRefusal, message: string): Refusal {
  const { status, save } = LIVE_REFUSALS[code];
  return new Refusal(status, message, code, undefined, save);
}

/** What the main device is to be asked; refuses what it can't or may not get now. */
function readyJob(control: Control, sender: Sender, year: Year, request: HttpRequest) {
  const relay = findYearRelay(control, year);
  const path = enginePath(request.url);
  if (!forwardable(path)) throw new Refusal(403, 'The main device does not answer this request.');
  const store = readStore(control, year.store);
  const keeper =
    store.devices.find(({ device_id }) => device_id === store.primaryDevice)?.label || 'The main device';
  if (request.method !== 'GET' && store.handoff) {
    throw refusal(
      'EDITING_PAUSED',
      `Editing is paused while the books move away from ${keeper}. Save again once they have moved.`,
    );
  }
  if (!store.primaryDevice || !holdsLease(control, store) || !relay.isServed) {
    throw refusal(
      'PRIMARY_OFFLINE',
      `${keeper} is offline or does not have this year open. Try again once it is there.`,
    );
  }
  const { engineMs, photosMs } = control.relay.waits;
  const wait_ms = isAddressOf(readBill.path, path) ? photosMs : engineMs;
  const job = { ...relayJob(sender, request), path, wait_ms, epoch: store.epoch, ledger_id: year.ledger };
  // It may wait for a while, and has the body itself.
  request.body = new Uint8Array();
  return { relay, job, keeper };
}

/**
 * The engine's address: what follows the year in this one, as it was sent. Dots in a search mean no folder, and are
 * told so.
 */
function enginePath(url: string): string {
  const [, path = '', query = ''] = /\/live\/[^/]+(\/[^?]*)(.*)$/s.exec(url) ?? [];
  return path + query.replaceAll('..', '%2E%2E');
}

function relayJob(
  { account, device }: Sender,
  request: HttpRequest,
): Omit<RelayJob, 'path' | 'epoch' | 'ledger_id'> {
  const { headers, body, method } = request;
  const header = (name: string) => headerOf(headers, name) ?? '';
  const id = newId();
  const requestId = header(REQUEST_ID_HEADER);
  return {
    id,
    method,
    ...(body.byteLength && { body: Buffer.from(body).toString('base64') }),
    content_type: header('content-type') || 'application/json',
    ...(/\bgzip\b/.test(header('accept-encoding')) && { accept_encoding: 'gzip' }),
    ...(header('if-none-match') && { known_answer: header('if-none-match') }),
    // A job may be handed out twice: by its id the books take it once, also from a sender who gives none.
    request_id: isRequestId(requestId) ? requestId : id,
    actor: {
      name: account.name,
      email: account.email,
      device: device?.label ?? '',
      device_id: device?.id ?? '',
      ip: callerAddress(request),
      admin_unlock: header(ADMIN_UNLOCK_HEADER),
    },
  };
}

function engineAnswer(result: RelayResult, keeper: string): HttpAnswer {
  const { status, content_type, content_encoding, answer_tag, read_from, body } = result;
  if (body.length > MAX_ANSWER_CHARACTERS) {
    throw refusal(
      'PRIMARY_ANSWER_TOO_LARGE',
      `The answer of ${keeper} is too large to send to another device. Choose a shorter period, or open it there.`,
    );
  }
  return {
    status,
    headers: {
      ...(content_type && { 'content-type': content_type }),
      ...(answer_tag && { etag: answer_tag }),
      ...(read_from && { [READ_FROM_HEADER.toLowerCase()]: read_from }),
      ...(content_encoding && { 'content-encoding': content_encoding }),
    },
    body: Buffer.from(body, 'base64'),
  };
}
