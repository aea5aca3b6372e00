import { useEffect } from 'react';
import { handleFieldKey, startDateFieldEditing } from './field-editing';
import { keepUndoInField } from './field-undo';
import { forgetLeftField, handleRegionKey } from './region-keys';
import { noteScreenFocus } from './screen-focus';
import { RouteFocus } from './screen-start';
import { openSelectByKey, openSelectByPress, stopAtMissingName } from './select-list';
import { forgetReplacedName, forgetTypedName } from './select-typing';
import { pressShiftedEnter } from './shifted-enter';

/** Stands once around all screens: it has their common keys, and focuses the start of each new one. */
export function PageKeys() {
  useEffect(startPageKeys, []);
  return <RouteFocus />;
}

/** Installs the keys that every page has, and answers the function that removes them. */
export function startPageKeys(): () => void {
  const controller = new AbortController();
  const { signal } = controller;
  window.addEventListener('keydown', pressShiftedEnter, { signal, capture: true });
  // Fields hear their keys on the document, and so before the window: an Escape that has ended the editing no longer
  // leaves the field.
  document.addEventListener('keydown', handleFieldKey, { signal });
  document.addEventListener('keydown', openSelectByKey, { signal });
  // A name that no choice has stops the key before the form or the grid around the select goes on.
  document.addEventListener('keydown', stopAtMissingName, { signal, capture: true });
  document.addEventListener('focusin', forgetTypedName, { signal });
  document.addEventListener('change', forgetReplacedName, { signal });
  document.addEventListener('mousedown', openSelectByPress, { signal });
  document.addEventListener('focusin', noteScreenFocus, { signal });
  document.addEventListener('focusin', forgetLeftField, { signal });
  window.addEventListener('keydown', handleRegionKey, { signal });
  document.addEventListener(
    'pointerdown',
    ({ target }) => startDateFieldEditing(target instanceof Element ? target : null),
    { signal },
  );
  keepUndoInField(signal);
  return () => controller.abort();
}
