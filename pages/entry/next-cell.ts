import { useCallback, useEffect, useEffectEvent, useRef } from 'react';
import { editBillCell } from './grid-cells';
import { enterNextCell, type GridLines } from './grid-keys';

interface PendingFocus {
  line: string;
  cell: string;
  /** The focus goes on behind the cell, as Enter would go. */
  past: boolean;
}

/** Sends the focus on once the lines are drawn anew: a choice may bring the very cell that comes next. */
export function useNextCell(lines: readonly unknown[], gridLines: GridLines) {
  const pending = useRef<PendingFocus | null>(null);
  const goPast = useCallback((line: string, cell: string) => {
    pending.current = { line, cell, past: true };
  }, []);
  const goTo = useCallback((line: string, cell: string) => {
    pending.current = { line, cell, past: false };
  }, []);

  const moveOn = useEffectEvent(() => {
    const focus = pending.current;
    pending.current = null;
    if (!focus) return;
    if (focus.past || !editBillCell(focus.line, focus.cell)) enterNextCell(focus.line, focus.cell, gridLines);
  });
  // The focus moves after the effects of the new fields, since only then their lists open.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the lines may bring the cell.
  useEffect(() => moveOn(), [lines]);
  return { goPast, goTo };
}
