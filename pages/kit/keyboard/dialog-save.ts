import type { KeyboardEvent } from 'react';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { isOpenKey } from './key-event';
import { DIALOG_SELECTOR } from './page-elements';

/**
 * Whether the key saves what is typed in a dialog. Screens leave their keys alone while one is open, so its content
 * takes this key itself.
 */
export function savesDialog(event: KeyboardEvent<HTMLElement>): boolean {
  const { currentTarget, target, repeat } = event;
  if (!matchesJob(event, 'save') || !isOpenKey(event) || repeat) return false;
  const dialog = currentTarget.closest(DIALOG_SELECTOR);
  if (!dialog || !(target instanceof Element)) return false;
  return target.closest(DIALOG_SELECTOR) === dialog && target.ariaExpanded !== 'true';
}
