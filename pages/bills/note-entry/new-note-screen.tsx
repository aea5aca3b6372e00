import { useLocation } from '@tanstack/react-router';
import { NoteEntry } from './note-entry';
import { AppTransactionsNotesNewRoute as Route } from './route';

/** A new note of the kind that the address names, or one that another screen has prepared. */
export function Screen() {
  const { type } = Route.useSearch();
  const prepared = useLocation({ select: ({ state }) => state.noteDraft });
  return <NoteEntry key={type ?? 'CNI'} initialType={prepared?.invoice_type ?? type} prepared={prepared} />;
}
