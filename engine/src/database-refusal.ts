/*
 * Turns a constraint failure of the database into a sentence for the user, chosen by its code and,
 * for foreign keys, by the request's method.
 */
import { SqliteError } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { ABOUT_SAVES, refusalOf } from '@zarvo/service/storage-refusal';

/** What the database refused, as a sentence; whatever else went wrong stays as it is. */
export function asRefusal(error: unknown, method: string): unknown {
  if (!(error instanceof SqliteError)) return error;
  switch (error.code) {
    case 'SQLITE_CONSTRAINT_UNIQUE':
      return new Refusal(400, 'The books already have a record with this name or number.');
    case 'SQLITE_CONSTRAINT_FOREIGNKEY':
      // The same code comes from both sides of a reference: deleting what others point to, or
      // pointing to what is gone.
      return new Refusal(
        400,
        method === 'DELETE'
          ? 'This is still in use in the books.'
          : 'Something that is named here is not in the books any more.',
      );
    default:
      return refusalOf(error, ABOUT_SAVES) ?? error;
  }
}
