// The engine's rows may leave a field out or give a figure as text.

type Field = string | number | boolean | null | undefined;

export function rowNumber(row: Readonly<Record<string, unknown>>, key: string): number {
  return Number(row[key]) || 0;
}

export function rowText(text: Field): string {
  return String(text ?? '').trim();
}
