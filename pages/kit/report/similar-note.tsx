import { areOnlySimilar } from '../choose/fuzzy-search';

interface SimilarNoteProps {
  /** What the rows are: "accounts". */
  things: string;
  /** The rows that Find has left. */
  rows: readonly object[];
  find: string;
}

/**
 * Says that what Find has left is only similar: nobody may take rows that merely have the letters for what was sought.
 */
export function SimilarNote({ things, rows, find }: SimilarNoteProps) {
  if (!areOnlySimilar(rows, find)) return null;
  return (
    <>
      <strong role="alert">
        No {things} with “{find.trim()}”: these are similar.
      </strong>{' '}
    </>
  );
}
