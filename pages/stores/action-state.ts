import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import { messageOf } from '@zarvo/values/message-of';
import { useSyncExternalStore } from 'react';
import { track } from '~/runtime/analytics/events';
import { ChangeListeners } from '~/runtime/change-listeners';
import { ControlServiceError } from '~/runtime/control/control-request';
import { hostBridge } from '~/runtime/host/bridges';

/** The one action that a page runs at a time, and how the last one ended. Every screen of companies shows it. */
export interface ActionState {
  /** The name of the running action; empty when none runs. */
  readonly busy: string;
  readonly error: string;
  /** Names the reason of that for programs, where the service gives one. */
  readonly code: string;
  /** What the service found wrong with single fields, under their names in the request. */
  readonly fieldErrors: Readonly<Record<string, string>>;
  readonly notice: string;
  /** Why the books that are being moved here could not be taken over by themselves. */
  readonly moveError: string;
  readonly progress: OperationProgress | null;
}

const IDLE: ActionState = {
  busy: '',
  error: '',
  code: '',
  fieldErrors: {},
  notice: '',
  moveError: '',
  progress: null,
};

const listeners = new ChangeListeners();
let state = IDLE;

export function actionState(): ActionState {
  return state;
}

export function useActionState(): ActionState {
  return useSyncExternalStore(listeners.subscribe, actionState, () => IDLE);
}

export function showActionNotice(notice: string): void {
  change({ notice, error: '', fieldErrors: {} });
}

export function showActionError(error: string): void {
  change({ error, notice: '', fieldErrors: {} });
}

export function clearActionOutcome(): void {
  change({ error: '', notice: '', fieldErrors: {} });
}

export function actionErrorMessage(error: unknown): string {
  return messageOf(error, 'The action could not be completed.');
}

/** Runs an action and answers whether it succeeded; while another one runs, nothing happens. */
export async function runStoreAction(
  name: string,
  work: () => Promise<void>,
  asMoveError = false,
): Promise<boolean> {
  if (state.busy) return false;
  change({ ...IDLE, busy: name });
  const stopListening = hostBridge()?.onOperationProgress(progress => change({ progress }));
  const startedAt = performance.now();
  const report = (outcome: { ok: boolean; message?: string }) => {
    const seconds = Math.round((performance.now() - startedAt) / 100) / 10;
    track('account_action', { action: reportedName(name), seconds, ...outcome });
  };
  try {
    await work();
    report({ ok: true });
    return true;
  } catch (error) {
    const message = actionErrorMessage(error);
    report({ ok: false, message });
    if (asMoveError) change({ moveError: message });
    else {
      const { fields = {}, code = '' } = error instanceof ControlServiceError ? error : {};
      change({ error: message, code, fieldErrors: fields });
    }
    return false;
  } finally {
    stopListening?.();
    change({ busy: '', progress: null });
  }
}

function reportedName(name: string): string {
  return name.startsWith('open-') ? 'open_year' : name.replaceAll('-', '_');
}

function change(next: Partial<ActionState>): void {
  state = { ...state, ...next };
  listeners.tell();
}
