// The engine's rows may leave a field out or give a figure as text.

type Field = string | number | boolean | null | undefined;

export function rowText(text: Field): string {
  return String(text ?? '').trim();
}
