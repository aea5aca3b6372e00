import { errorMessage } from '~/runtime/books/api-error';
import { toast } from '../toast/toast';

/** What one address may name. */
const MOST_PRINTED = 200;

interface ListedDocuments {
  rows: readonly { id: string }[];
  active: { id: string } | undefined;
  /** The marks, also of rows that the choices hide. */
  sel: readonly string[];
  /** "bills" */
  things: string;
}

/** Prints the documents of a list themselves: the marked ones, or the current one. */
export function printMarked(
  { rows, active, sel, things }: ListedDocuments,
  print: (ids: string[]) => Promise<void>,
): void {
  const marks = new Set(sel);
  const marked = rows.filter(({ id }) => marks.has(id));
  const current = rows.filter(({ id }) => id === active?.id);
  const printed = marked.length ? marked : current;
  if (!printed.length) {
    toast.info(`Mark the ${things} to print (F2), or move to one.`);
    return;
  }
  if (printed.length > MOST_PRINTED) {
    toast.warning(`Print at most ${MOST_PRINTED} ${things} at a time; mark fewer.`);
    return;
  }
  print(printed.map(({ id }) => id)).catch((error: unknown) => {
    toast.error(errorMessage(error));
  });
}
