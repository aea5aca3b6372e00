import { useStoredState } from './stored-state';

/** Widths in rem by column key; a column that the user left alone isn't there. */
type ColumnWidths = Readonly<Record<string, number>>;

/** Sets the width of a column; null gives the column its own one back. */
export type SetColumnWidth = (key: string, rem: number | null, store?: boolean) => void;

const LEAST_REM = 2;
const MOST_REM = 60;

const storedForm = { parse: parseColumnWidths, format: formatColumnWidths };

/** The widths that the user gave a grid's columns; while a handle is dragged they change without being stored. */
export function useColumnWidths(storageKey: string): [ColumnWidths, SetColumnWidth] {
  const [widths, setWidths] = useStoredState(`zarvo-column-widths:${storageKey}`, storedForm);
  const setWidth: SetColumnWidth = (key, rem, store) => {
    const { [key]: _, ...others } = widths;
    setWidths(rem === null ? others : { ...others, [key]: limitWidth(rem) }, store);
  };
  return [widths, setWidth];
}

function parseColumnWidths(text: string | null): ColumnWidths {
  const stored: unknown = JSON.parse(text ?? 'null');
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {};
  const widths = Object.entries(stored).filter(([, rem]) => Number.isFinite(rem) && rem > 0);
  return Object.fromEntries(widths.map(([key, rem]) => [key, limitWidth(rem)]));
}

function formatColumnWidths(widths: ColumnWidths): string | null {
  return Object.keys(widths).length ? JSON.stringify(widths) : null;
}

function limitWidth(rem: number): number {
  return Math.round(Math.min(MOST_REM, Math.max(LEAST_REM, rem)) * 100) / 100;
}
