const NEW = 'new-';
let lastNewRow = 0;

/** The id of a row that was never saved; no other row of this page has it. */
export function newRowId(): string {
  lastNewRow += 1;
  return NEW + lastNewRow;
}

export function isNewRow({ id }: { id: string }): boolean {
  return id.startsWith(NEW);
}
