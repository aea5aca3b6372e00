/*
 * Charges interest on the statements of one account or of many and adds it up for the whole
 * report. The accounts are looked up first, and their ids decide which statements are read; each
 * statement is then charged by itself, and the sums stay in paise until they go out in rupees.
 */
import type {
  InterestAccount,
  InterestReport,
} from '@zarvo/native-contract/books/reports/interest/interest-report';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { accountRows } from '../../figures/account-rows';
import { rupees } from '../../figures/amounts';
import type { InterestTerms } from '../../figures/interest';
import type { Period } from '../../figures/year-bounds';
import { broughtDebts } from './brought-debts';
import { chargeStatement, interestTotals, needsDebts, statementTotals } from './charged-statement';

interface AccountChoice {
  account: string;
  accounts: readonly string[];
  account_type: string;
}

/** Of one account, or of many by name; among these, accounts without opening and postings are left out. */
export function interestReport(
  database: BooksDatabase,
  period: Period,
  terms: InterestTerms,
  choice: AccountChoice,
): InterestReport {
  const isMany = terms.method === 'multiple';
  const names = new Map(isMany ? manyAccounts(database, choice) : oneAccount(database, choice.account));
  // Debit and credit interest are added up apart, so that the report can give both beside their
  // difference: 3 in debit and 4 in credit come out as 1 in credit.
  const all = { debit: 0, credit: 0 };
  const accounts = accountRows(database, [...names.keys()], period).flatMap(
    (statement): InterestAccount[] => {
      if (isMany && !statement.opening && !statement.rows.length) return [];
      // Bills are settled only for terms that give credit days; for others the empty list is not
      // read.
      const debts = needsDebts(terms) ? broughtDebts(database, statement.account, period.start) : [];
      const { rows, debit, credit } = chargeStatement({ ...statement, debts }, period, terms);
      all.debit += debit;
      all.credit += credit;
      const ledger = statementTotals(statement, names.get(statement.account) ?? '');
      return [{ ledger, rows, ...interestTotals(debit - credit, statement.closing) }];
    },
  );
  return {
    interest: rupees(Math.abs(all.debit - all.credit)),
    interest_is_credit: all.debit < all.credit,
    interest_debit: rupees(all.debit),
    interest_credit: rupees(all.credit),
    accounts,
  };
}

type Named = [id: string, name: string];

/**
 * An unknown id is refused here, whereas `manyAccounts` just returns fewer names.
 */
function oneAccount(database: BooksDatabase, account: string): Named[] {
  const found = tuples<Named>(database, 'SELECT id, display_name FROM accounts_master WHERE id = ?', account);
  if (!found.length) throw new Refusal(404, 'This account was deleted or merged meanwhile. Choose another.');
  return found;
}

function manyAccounts(database: BooksDatabase, { accounts, account_type }: AccountChoice): Named[] {
  // A list of accounts overrides the type. With an empty list the type decides, and an empty type
  // takes in every account.
  return tuples<Named>(
    database,
    `SELECT id, display_name FROM accounts_master
     WHERE iif(@accounts = '[]', @type IN ('', account_type), id IN (SELECT value FROM json_each(@accounts)))
     ORDER BY display_name COLLATE NOCASE`,
    { accounts: JSON.stringify(accounts), type: account_type },
  );
}
