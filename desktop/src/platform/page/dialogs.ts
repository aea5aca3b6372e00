import type { Question } from '../platform';

/** Asks a question above all views, which can't be clicked or typed into until a button is chosen. */
export function ask(question: Question): Promise<number> {
  let before = document.activeElement;
  // Without this, key presses would go on to the frame that had the focus.
  if (before instanceof HTMLElement) before.blur();
  window.focus();

  const buttons = question.buttons.map((label, index) => {
    const button = element('button', label);
    button.value = String(index);
    button.autofocus = index === question.defaultId;
    if (button.autofocus && index !== question.cancelId) button.className = 'primary';
    return button;
  });
  const form = document.createElement('form');
  form.method = 'dialog';
  form.append(...buttons);
  const dialog = document.createElement('dialog');
  dialog.setAttribute('role', 'alertdialog');
  dialog.ariaLabel = question.title ?? question.message;
  dialog.append(element('h1', question.title ?? question.message));
  if (question.title) dialog.append(element('p', question.message));
  if (question.detail) dialog.append(element('p', question.detail));
  dialog.append(form);
  document.body.append(dialog);
  dialog.showModal();

  /** Takes the focus back from a page that comes up beneath. It gets the focus once the question is answered. */
  const takeBackFocus = () => {
    const taker = document.activeElement;
    if (!(taker instanceof HTMLIFrameElement) || !dialog.matches(':last-of-type')) return;
    before = taker;
    taker.blur();
    window.focus();
    buttons[question.defaultId]?.focus();
  };
  // Which frame has taken the focus is known a moment later.
  const watchFocus = () => setTimeout(takeBackFocus);
  window.addEventListener('blur', watchFocus);

  return new Promise(resolve => {
    dialog.addEventListener('close', () => {
      window.removeEventListener('blur', watchFocus);
      dialog.remove();
      if (before instanceof HTMLElement && !isDialogOpen()) before.focus();
      // Escape closes a dialog without a value.
      resolve(dialog.returnValue === '' ? question.cancelId : Number(dialog.returnValue));
    });
  });
}

export function isDialogOpen(): boolean {
  return document.querySelector('dialog[open]') !== null;
}

function element<Name extends 'button' | 'h1' | 'p'>(name: Name, text: string): HTMLElementTagNameMap[Name] {
  const made = document.createElement(name);
  made.textContent = text;
  return made;
}
