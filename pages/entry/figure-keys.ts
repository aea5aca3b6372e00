import type { KeyboardEvent } from 'react';
import { isOpenKey } from '~/kit/keyboard/key-event';
import { DIALOG_SELECTOR } from '~/kit/keyboard/page-elements';
import { isSaveKey } from '~/kit/keyboard/save-keys';
import { TypeAhead } from '~/kit/keyboard/type-ahead';
import styles from './figure-keys.module.css';

// Whoever types without looking may type the next item's name or code onto a rate. In a field for figures a word
// changes nothing, nor do the digits in it, and whoever goes on behind it is told so once.

const HINT = 'A number belongs here, so the letters were left out. The next press goes on.';
const HINT_ID = 'figure-hint';

interface RefusedWord {
  field: HTMLInputElement;
  /** The time at which the word's last key came. */
  at: number;
  caret: string;
  isTold: boolean;
}

let refused: RefusedWord | null = null;

/**
 * Keeps a word out of a field for figures, whose first handler of keys this is. `others` are the characters beside
 * digits and the point that the field takes.
 */
export function keepFigure(event: KeyboardEvent<HTMLInputElement>, others = ''): void {
  if (isOpenKey(event) && keepsOut(event, others)) event.preventDefault();
}

function keepsOut(event: KeyboardEvent<HTMLInputElement>, others: string): boolean {
  const { key, currentTarget: field, timeStamp } = event;
  const word = refused?.field === field ? refused : null;
  if (word && goesFurther(event)) return staysOnce(word, event);
  hideHint();
  // Whoever moves the caret or rests has looked at the field, and no longer goes on with the word.
  const isInWord = word?.caret === caretOf(field) && TypeAhead.goesOn(word.at, timeStamp);
  if (key === 'Backspace' || key === 'Delete') {
    refused = null;
    // Backspace is meant for the letter that was typed last, which the field hasn't taken.
    return isInWord && key === 'Backspace';
  }
  if (!writes(event)) return false;
  if (isInWord || /[\p{L}/]/u.test(key)) {
    refuse(field, timeStamp);
    return true;
  }
  if (!/[\d.]/.test(key) && !others.includes(key)) return true;
  refused = null;
  return false;
}

function goesFurther(event: KeyboardEvent): boolean {
  const { key, nativeEvent } = event;
  const isPlain = !event.ctrlKey && !event.altKey && !event.metaKey;
  if (isPlain && (key === 'Enter' || key === 'Tab')) return true;
  return isSaveKey(nativeEvent);
}

function staysOnce(word: RefusedWord, { repeat, timeStamp }: KeyboardEvent): boolean {
  if (word.isTold) {
    if (!repeat) hideHint();
    return repeat;
  }
  // What is typed behind this Enter is still meant for another field.
  refused = { ...word, at: timeStamp, isTold: true };
  showHint(word.field);
  return true;
}

function writes({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  return [...key].length === 1 && !ctrlKey && !altKey && !metaKey;
}

function refuse(field: HTMLInputElement, at: number): void {
  if (refused?.field !== field) field.addEventListener('blur', forget, { once: true });
  refused = { field, at, caret: caretOf(field), isTold: false };
}

function forget(): void {
  refused = null;
  hideHint();
}

function caretOf({ selectionStart, selectionEnd }: HTMLInputElement): string {
  return `${selectionStart}-${selectionEnd}`;
}

function showHint(field: HTMLInputElement): void {
  const hint = document.createElement('div');
  hint.id = HINT_ID;
  hint.className = styles.hint ?? '';
  hint.role = 'alert';
  hint.popover = 'manual';
  hint.textContent = HINT;
  field.setAttribute('aria-describedby', HINT_ID);
  // The hint stands inside its dialog, which would close at a press outside.
  (field.closest(DIALOG_SELECTOR) ?? document.body).append(hint);
  hint.showPopover();
}

function hideHint(): void {
  const hint = document.getElementById(HINT_ID);
  if (!hint) return;
  hint.remove();
  document.querySelector(`[aria-describedby="${HINT_ID}"]`)?.removeAttribute('aria-describedby');
}
