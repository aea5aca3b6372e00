import { NoteEntry } from './note-entry';

/** A new other purchase: an expense with its input GST. */
export function Screen() {
  return <NoteEntry initialType="OPN" />;
}
