import { focusAndSelect } from '../keyboard/page-elements';
import { showSelectList } from '../keyboard/select-list';

// A lookup of saved records can be left with a name that nobody has chosen. An entry keeps that name in sight and isn't
// saved before it is settled: what was entered would go to whoever stood there before, or to nobody. A select keeps
// such a name, too, though it can't show it: "creditt" would leave the bill on cash.

/**
 * Marks an entry that keeps such names and is never saved over them. Everywhere else the name goes when its field is
 * left.
 */
export const keepsNames = { 'data-keeps-names': '' };

/** Tells a lookup that its name has kept the entry from being saved. */
export const NAME_REFUSED_EVENT = 'zarvo:name-refused';

export function keepsTypedNames(field: Element | null): boolean {
  return Boolean(field?.closest('[data-keeps-names]'));
}

/** Before a save: leads to the first name that nobody has chosen, which then says so. False where there is none. */
export function refuseUnchosenName(): boolean {
  const field = document.querySelector<HTMLElement>('[data-keeps-names] [data-unchosen]');
  if (!field) return false;
  focusAndSelect(field);
  if (field instanceof HTMLSelectElement) showSelectList(field, field.dataset.unchosen);
  else field.dispatchEvent(new Event(NAME_REFUSED_EVENT));
  return true;
}
