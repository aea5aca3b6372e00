import { type BooksDatabase, row, rows, run, tuples } from '@zarvo/service/database';
import { updatePlacedAccount } from '../journals/place-account';
import type { Change } from '../writing/change';
import type { Carried } from './carried-kind';

/** Where an account belongs: the name of its type, and its own field "Statement", which goes before the type's. */
export interface AccountPlace {
  type: string;
  statement: string;
}

/**
 * The balance and the place with which the old year closes an account. One that came over before its place was kept has
 * none.
 */
export interface ClosedAccount extends Partial<AccountPlace> {
  /** In paise, above zero in debit. */
  balance: number;
  /** The id of its group, which may get another name; the name of one that isn't listed. */
  group?: string;
}

/** The record of the closing stock: what opens the trading account, while all else comes from the balance sheet. */
export const CLOSING_STOCK = 'closing stock';

const PLACES = `SELECT account.id, type.name, financial_statement FROM accounts_master account
  JOIN account_types type ON type.id = account_type`;

export function accountPlaces(database: BooksDatabase): Map<string, AccountPlace> {
  const places = tuples<[id: string, type: string, statement: string]>(database, PLACES);
  return new Map(places.map(([id, type, statement]) => [id, { type, statement }]));
}

/**
 * Has accounts follow the type and the statement of the old year, each unless somebody has changed it in the new one.
 */
export function followPlaces(change: Change, carried: readonly Carried<ClosedAccount>[]): void {
  const places = accountPlaces(change.database);
  const records = new Set(carried.map(({ record }) => record));
  for (const { record, account, before, now, isChanged } of carried) {
    if (!isChanged || !before || now?.type === undefined) continue;
    const id = account ?? record;
    const own = places.get(id);
    // An account that others were merged into follows its own record alone.
    if (!own || (record !== id && records.has(id))) continue;
    const moved = movedStatement(change.database, id);
    const isMoved = moved?.to === own.statement;
    const statement = isMoved ? moved.from : own.statement;
    if (now.type !== own.type && (before.type ?? own.type) === own.type) {
      const type = row<{ id: string }>(
        change.database,
        'SELECT id FROM account_types WHERE name = ?',
        now.type,
      );
      if (type) updatePlacedAccount(change, id, { account_type: type.id });
    }
    if (now.statement === undefined || now.statement === statement) continue;
    if ((before.statement ?? statement) !== statement) continue;
    if (isMoved) keepMoved(change, id, { ...moved, from: now.statement });
    else updatePlacedAccount(change, id, { financial_statement: now.statement });
  }
}

interface Received {
  record: string;
  account: string | null;
  balance: number;
}

interface StandingAccount {
  id: string;
  name: string;
  own: string;
  usual: string;
}

const STANDING = `SELECT account.id, display_name AS name, financial_statement AS own, type.statement AS usual
  FROM accounts_master account JOIN account_types type ON type.id = account_type`;

/** Whether an opening that came from the balance sheet counts as the new year's result. */
export function hasMisplacedOpening(database: BooksDatabase): boolean {
  const received = rows<Received>(
    database,
    `SELECT record, account, closed ->> '$.balance' AS balance FROM carried_records
     WHERE kind = 'account' AND account IS NOT NULL`,
  );
  const needed = neededStatements(database, received);
  return rows<StandingAccount>(database, STANDING).some(({ id, own, usual }) => {
    const statement = needed.get(id);
    return statement !== undefined && standsIn(own, usual) !== statement;
  });
}

/**
 * Puts each account that opens with a balance into the statement from which the balance comes, whatever its type says,
 * and back once the old year has taken the balance away. Answers those that were moved to the balance sheet.
 */
export function placeOpenings(
  change: Change,
  received: readonly Received[],
): Pick<StandingAccount, 'id' | 'name'>[] {
  const { database } = change;
  const needed = neededStatements(database, received);
  return rows<StandingAccount>(database, STANDING).flatMap(({ id, name, own, usual }) => {
    const to = needed.get(id);
    const moved = movedStatement(database, id);
    if (!to && !moved) return [];
    const from = moved?.to === own ? moved.from : own;
    const isRight = !to || standsIn(from, usual) === to;
    const statement = isRight ? from : to;
    if (isRight) run(database, `DELETE FROM carried_records WHERE ${MOVED}`, id);
    else keepMoved(change, id, { from, to });
    if (statement === own) return [];
    updatePlacedAccount(change, id, { financial_statement: statement });
    return !isRight && to === 'balance_sheet' ? [{ id, name }] : [];
  });
}

/** The statement that each account needs whose opening came over. */
function neededStatements(database: BooksDatabase, received: readonly Received[]): Map<string, string> {
  const opened = new Set(
    tuples<[string]>(database, 'SELECT id FROM accounts_master WHERE opening_balance <> 0').flat(),
  );
  const needed = new Map<string, string>();
  for (const { record, account, balance } of received) {
    if (!account || !balance || !opened.has(account)) continue;
    if (record === CLOSING_STOCK) needed.set(account, 'trading');
    else if (!needed.has(account)) needed.set(account, 'balance_sheet');
  }
  return needed;
}

function standsIn(own: string, usual: string): string {
  return ['trading', 'profit_loss', 'balance_sheet'].includes(own) ? own : usual;
}

/** A change of an account's field "Statement": what stood there before an opening needed another one, and that one. */
interface MovedStatement {
  from: string;
  to: string;
}

const MOVED = "kind = 'moved statement' AND record = ?";

function movedStatement(database: BooksDatabase, account: string): MovedStatement | undefined {
  return row<MovedStatement>(
    database,
    `SELECT closed ->> '$.from' AS "from", closed ->> '$.to' AS "to" FROM carried_records WHERE ${MOVED}`,
    account,
  );
}

function keepMoved({ database }: Change, account: string, moved: MovedStatement): void {
  run(
    database,
    `INSERT INTO carried_records (kind, record, closed) VALUES ('moved statement', ?, ?)
     ON CONFLICT (kind, record) DO UPDATE SET closed = excluded.closed`,
    account,
    JSON.stringify(moved),
  );
}
