import { ADMIN_LOCK_REQUIRED } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { ApiError, errorMessage } from '~/runtime/books/api-error';
import type { RowIdentity } from './row-edits';
import type { SavedInPart } from './use-row-edits';

interface SaveEachOptions<Row> {
  identity: Pick<RowIdentity<Row>, 'rowKey' | 'titleOf'>;
  save: (row: Row) => Promise<unknown>;
  /** The sentence once all rows are saved. */
  savedText: string;
}

/** Saves each row by itself, so that one refusal doesn't stop the others. */
export async function saveEach<Row>(
  rows: readonly Row[],
  { identity: { rowKey, titleOf }, save, savedText }: SaveEachOptions<Row>,
): Promise<string | SavedInPart> {
  const problems: string[] = [];
  let isKnown = false;
  const unsaved = new Set<string>();
  for (const [index, row] of rows.entries()) {
    try {
      await save(row);
    } catch (error) {
      problems.push(`${titleOf(row)}: ${errorMessage(error)}`);
      isKnown ||= !(error instanceof ApiError && error.mayBeSaved);
      unsaved.add(rowKey(row));
      // The user has refused to give the PIN, and would be asked for it again with each row.
      if (error instanceof ApiError && error.errorCode === ADMIN_LOCK_REQUIRED) {
        for (const left of rows.slice(index)) unsaved.add(rowKey(left));
        break;
      }
    }
  }
  if (!problems.length) return savedText;
  return { problem: (isKnown ? 'Not saved — ' : '') + problems.join('; '), unsaved };
}
