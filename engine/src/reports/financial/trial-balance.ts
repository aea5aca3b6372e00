/*
 * Lets SQLite write the trial balance as JSON, so that no object per account is made here. The
 * sums per account are joined with names and types, then turned into one array that is passed on
 * as bytes.
 */
import { type BooksDatabase, values } from '@zarvo/service/database';
import { ACCOUNT_SUMS, partsAsked } from '../../figures/account-sums';
import { ACCOUNT_ORDER } from '../../figures/accounts-in-order';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';

/**
 * The decimal point matters: 12345 / 100 would be 123 between integers, while 12345 / 100.0 gives
 * 123.45.
 */
const amount = (paise: string) => `${paise} / 100.0`;
/**
 * `json` makes a real true or false of the text, which would otherwise arrive as a string. A
 * balance of zero counts as debit.
 */
const side = (balance: string) => `json(iif(${balance} < 0, 'true', 'false'))`;

/** All accounts but those without any figure. */
const ACCOUNTS = `
  SELECT accounts_master.id AS account, display_name, account_types.name AS type, opening, debit, credit,
    opening + debit - credit AS closing
  FROM (${ACCOUNT_SUMS}) JOIN accounts_master ON accounts_master.id = account
  JOIN account_types ON account_types.id = account_type
  WHERE opening OR debit OR credit ORDER BY ${ACCOUNT_ORDER}`;

const ENTRIES = `
  SELECT CAST(json_group_array(json_object(
    'account_id', account, 'account_name', display_name, 'account_type', type,
    'period_debit', ${amount('debit')}, 'period_credit', ${amount('credit')},
    'opening_balance', ${amount('abs(opening)')}, 'opening_balance_is_credit', ${side('opening')},
    'closing_balance', ${amount('abs(closing)')}, 'closing_balance_is_credit', ${side('closing')}
  )) AS BLOB) FROM (${ACCOUNTS})`;

/** Answers `TrialBalanceEntry[]`, written by the database. */
export function trialBalance(database: BooksDatabase, period: Period): JsonPart {
  return values<Uint8Array>(database, ENTRIES, partsAsked(period))[0] ?? '[]';
}
