import type { LiveRefusal } from '@zarvo/native-contract/control/live-refusals';
import { fromBase64 } from '@zarvo/values/base64';
import { isRecord } from '@zarvo/values/record';
import { thisDevice } from '../appearance/input-mode';
import type { Explained, LiveRequestAnswer, LiveRequestState, Silence } from './main-device-probe';

/** What became of a save that the main device didn't answer. */
export type RelayOutcome =
  | { kind: 'saved'; answer: unknown; isRepeat: boolean }
  | { kind: 'failed'; message: string }
  /** Nothing was saved, and sending the entry again is safe. */
  | { kind: 'not-saved' }
  | { kind: 'pending' }
  | { kind: 'unconfirmed'; old: boolean };

/** Why an entry isn't saved. */
export interface WhyUnsaved {
  /** As its own screen tells it, where the save key is at hand. */
  here: string;
  /** As somebody is told who has gone on to another one. */
  elsewhere: string;
}

/** The books take an entry that is opened again once, whatever became of its first save. */
const SAVE_AGAIN = 'Open it and save it again.';
const EDITING_PAUSED: LiveRefusal = 'EDITING_PAUSED';

export function relayOutcomeOf(answer: LiveRequestAnswer): RelayOutcome {
  if (answer === 'old') return { kind: 'unconfirmed', old: true };
  switch (answer?.state) {
    case 'done':
      return doneOutcome(answer);
    case 'unknown':
      return { kind: 'not-saved' };
    case 'waiting':
    case 'working':
      return { kind: 'pending' };
    default:
      return { kind: 'unconfirmed', old: false };
  }
}

function doneOutcome({ status = 0, body, repeat_of }: LiveRequestState): RelayOutcome {
  const answer = decodedBody(body);
  if (status >= 200 && status <= 299) return { kind: 'saved', answer, isRepeat: Boolean(repeat_of) };
  if (status === 403 && isRecord(answer) && answer.code === EDITING_PAUSED) return { kind: 'not-saved' };
  return { kind: 'failed', message: failureText(answer, status) };
}

export function relayOutcomeMessage(
  outcome: Exclude<RelayOutcome, { kind: 'saved' }>,
  noun: string,
  saveKey: string,
): WhyUnsaved {
  switch (outcome.kind) {
    case 'failed':
      return everywhere(outcome.message);
    case 'not-saved':
      return {
        here: `Not confirmed as saved. Press ${saveKey} to send it again.`,
        elsewhere: SAVE_AGAIN,
      };
    case 'pending': {
      const state = 'The main device has this entry but has not answered yet. Do not enter it again';
      return { here: `${state}; press ${saveKey} to check.`, elsewhere: `${state}.` };
    }
    case 'unconfirmed':
      return everywhere(unconfirmedMessage(noun));
  }
}

export function unconfirmedMessage(noun: string): string {
  return `Zarvo could not confirm whether it was saved. Look for it in the ${noun} list before entering it again.`;
}

/** Why an entry doesn't go out to a main device that needed these milliseconds for an answer. */
export function slowMainDeviceMessage(ms: number | Silence | Explained, saveKey: string): WhyUnsaved {
  const unsent = 'Nothing was sent; the entry is still here.';
  if (typeof ms === 'object') return { here: `${ms.refusal} ${unsent}`, elsewhere: ms.refusal };
  if (ms === 'no line') {
    const state = `No internet on ${thisDevice()}.`;
    return {
      here: `${state} ${unsent} Press ${saveKey} again when it is back.`,
      elsewhere: `${state} Open it and save it again when it is back.`,
    };
  }
  const how = ms === 'no answer' ? 'did not answer' : `took ${Math.round(ms / 100) / 10} s`;
  const state = `The main device is not answering quickly (${how}).`;
  return {
    here: `${state} ${unsent} Check the internet on this device and on the main device, then press ${saveKey} again.`,
    elsewhere: `${state} ${SAVE_AGAIN}`,
  };
}

export function nothingSavedMessage(saveKey: string): WhyUnsaved {
  return { here: `Nothing was saved. Press ${saveKey} to send it again.`, elsewhere: SAVE_AGAIN };
}

function everywhere(sentence: string): WhyUnsaved {
  return { here: sentence, elsewhere: sentence };
}

function decodedBody(body = ''): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(fromBase64(body)));
  } catch {
    return undefined;
  }
}

function failureText(body: unknown, status: number): string {
  const { error, message } = isRecord(body) ? body : {};
  if (typeof error === 'string' && error.trim() !== '') return error;
  if (isRecord(error) && typeof error.message === 'string') return error.message;
  return typeof message === 'string' && message !== '' ? message : `Request failed (${status})`;
}
