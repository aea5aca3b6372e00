import { useState } from 'react';

/**
 * Keeps the cursor at its place in a list where a deed takes its row out: it goes on to the next row, or to the last
 * one. In the first row the next keys would do the same to what nobody has looked at.
 */
export function useNextRow(rows: readonly { id: string }[], at: string) {
  const [next, setNext] = useState<string>();
  return {
    /** The row that the list makes current; empty once the user has gone on from there. */
    activeKey: next ?? at,
    /** Leaves the current row, which is about to go. */
    leaveRow: (id: string) => {
      const place = rows.findIndex(row => row.id === id);
      setNext((rows[place + 1] ?? rows[place - 1])?.id ?? '');
    },
    /** Hears of each row that becomes current. */
    hearCurrent: (id: string | undefined) => {
      if (next && id !== next) setNext('');
    },
  };
}
