/*
 * Turns a relayed request and its result into a notice of the documents it added, or into null.
 * The request's path is matched against the contract endpoints that carry `adds`, which gives the
 * kind; the ids are then taken from the decoded answer. Nothing is kept between calls.
 */
import * as bills from '@zarvo/native-contract/books/bills/bills';
import * as notes from '@zarvo/native-contract/books/notes/notes';
import * as vouchers from '@zarvo/native-contract/books/vouchers/vouchers';
import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import type { Endpoint } from '@zarvo/native-contract/endpoint';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import { isAddressOf } from '@zarvo/native-contract/request-address';
import { savedDocumentIds } from '@zarvo/native-contract/saved-documents';
import { isRecord } from '@zarvo/values/record';
import { decodeResult } from './answer-relay';
import type { Year } from './native-host';

/** The endpoints that add documents. */
const ADDING = [bills, notes, vouchers]
  .flatMap(contract => Object.values<unknown>(contract))
  .filter(addsDocument);

/** What another device has just saved here, for the user at this one. Null for all else, repeats included. */
export function forwardedSave(
  { storeId, ledgerId }: Year,
  job: RelayJob,
  result: RelayResult,
): ForwardedSave | null {
  const { actor, method, path } = job;
  // A 201 without `repeat_of` passes; a 409, or a 201 that has one, gives null.
  const isSaved = result.status >= 200 && result.status <= 299 && result.repeat_of === undefined;
  if (!isRecord(actor) || method !== 'POST' || !isSaved) return null;
  const kind = ADDING.find(endpoint => isAddressOf(endpoint.path, path))?.adds;
  if (!kind) return null;
  const ids = savedDocumentIds(kind, readAnswer(result));
  if (ids.length === 0) return null;
  // The actor's fields are unchecked, so a missing name becomes the empty text.
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const { name, email, device } = actor;
  return {
    storeId,
    ledgerId,
    kind,
    ids,
    actor: { name: text(name), email: text(email), device: text(device) },
  };
}

/**
 * Takes `unknown` because a contract module's values include whatever it exports.
 */
function addsDocument(entry: unknown): entry is Endpoint {
  return isRecord(entry) && entry.adds !== undefined;
}

function readAnswer(result: RelayResult): unknown {
  try {
    return decodeResult(result);
  } catch {
    // A failed decode goes on as null instead of throwing out of `forwardedSave`.
    return null;
  }
}
