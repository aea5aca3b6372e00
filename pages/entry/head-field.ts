import { focusAndSelect } from '~/kit/keyboard/page-elements';

/** Focuses a field over the lines, and tells whether it is there. */
export function focusHeadField(id: string): boolean {
  const field = document.getElementById(id);
  // Whoever stands in the field already may go on typing.
  if (field && field !== document.activeElement) focusAndSelect(field);
  return field !== null;
}
