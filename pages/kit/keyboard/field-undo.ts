import { focusedElement } from './focus-context';
import { isOpenKey } from './key-event';

// The browser keeps one list of changes for the whole page: once the focused field has nothing left to take back, its
// undo goes on in other fields, where nobody looks. So each field has a list of its own, for as long as it has the focus.

type Field = HTMLInputElement | HTMLTextAreaElement;

interface Text {
  value: string;
  /** Null where the browser doesn't tell the selection, as in a number input. */
  start: number | null;
  end: number | null;
}

let undone: Text[] = [];
let redone: Text[] = [];
/** What the focused field held before the change that comes next. */
let before: Text | null = null;
/** Letters typed in a row are taken back together. */
let run = { type: '', caret: null as number | null };
let isRestoring = false;

/** Listens on the document for as long as the signal says. */
export function keepUndoInField(signal: AbortSignal): void {
  document.addEventListener('focusin', forgetChanges, { signal });
  document.addEventListener('keydown', noteText, { signal, capture: true });
  document.addEventListener('keydown', pressUndo, { signal });
  document.addEventListener('beforeinput', undoFromMenu, { signal });
  // The change is noted after the screen has seen it, since the screen may write something else than was typed.
  window.addEventListener('input', noteChange, { signal });
}

function forgetChanges(event: FocusEvent): void {
  undone = [];
  redone = [];
  run = { type: '', caret: null };
  noteText(event);
}

function noteText({ target }: Event): void {
  before = isField(target) ? textOf(target) : null;
}

function noteChange(event: Event): void {
  const { target } = event;
  if (isRestoring || !isField(target)) return;
  const [last, now] = [before, textOf(target)];
  const type = event instanceof InputEvent ? event.inputType : '';
  const goesOn = type === run.type && last?.start === last?.end && last?.start === run.caret;
  before = now;
  run = { type, caret: now.start };
  if (goesOn || !last || last.value === now.value) return;
  undone.push(last);
  redone = [];
}

function pressUndo(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, shiftKey, altKey } = event;
  const letter = key.toLowerCase();
  if (!isOpenKey(event) || ctrlKey === metaKey || altKey || (letter !== 'z' && letter !== 'y')) return;
  event.preventDefault();
  restore(letter === 'y' || shiftKey);
}

function undoFromMenu(event: InputEvent): void {
  if (event.inputType !== 'historyUndo' && event.inputType !== 'historyRedo') return;
  event.preventDefault();
  restore(event.inputType === 'historyRedo');
}

function restore(forwards: boolean): void {
  const field = focusedElement();
  const [from, to] = forwards ? [redone, undone] : [undone, redone];
  const text = from.pop();
  if (!text || !isField(field)) return;
  to.push(textOf(field));
  isRestoring = true;
  field.select();
  // The text is put back as if it were typed, so that the screen hears of it.
  document.execCommand(text.value ? 'insertText' : 'delete', false, text.value);
  isRestoring = false;
  if (text.start !== null) field.setSelectionRange(text.start, text.end);
  before = textOf(field);
  run = { type: '', caret: null };
}

function textOf({ value, selectionStart, selectionEnd }: Field): Text {
  return { value, start: selectionStart, end: selectionEnd };
}

function isField(target: unknown): target is Field {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
}
