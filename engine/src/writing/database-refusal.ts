/*
 * Turns the constraint errors of SQLite into refusals that a user can read, and hands back any
 * other error unchanged unless `refusalOf` knows it.
 */
import { SqliteError } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { ABOUT_SAVES, refusalOf } from '@zarvo/service/storage-refusal';

/** What the database refused, as a sentence; whatever else went wrong stays as it is. */
export function asRefusal(error: unknown, method: string): unknown {
  if (!(error instanceof SqliteError)) return error;
  switch (error.code) {
    case 'SQLITE_CONSTRAINT_UNIQUE':
      return new Refusal(400, 'This name or number is taken. Type another.');
    case 'SQLITE_CONSTRAINT_FOREIGNKEY':
      // SQLite reports the same code for deleting a row still pointed at and for pointing at a
      // missing one; the method tells them apart.
      return new Refusal(
        400,
        method === 'DELETE'
          ? "This still stands on bills or vouchers and can't be deleted."
          : 'Something chosen here was deleted meanwhile. Choose it again.',
      );
    default:
      return refusalOf(error, ABOUT_SAVES) ?? error;
  }
}
