/*
 * Converts the answer about linked parties into the lines that the consolidated outstanding report
 * lists, with the areas, the names left out and the opening differences beside them.
 */
import type {
  ConsolidatedPartyRow,
  OpeningDifference,
} from '@zarvo/native-contract/books/reports/interest/consolidated';
import type { ReportLine } from '~/kit/report/report-view';
import { signedBalance } from '../../ledgers/ledger-answers';
import { partyLine } from '../parties/party-lines';

export interface LinkedParties {
  parties: ReportLine[];
  areas: string[];
  leftOut: string;
  differences: { id: string; name: string; of: OpeningDifference[] }[];
}

/**
 * The answer gives a balance as an amount and a credit flag; `signedBalance` joins them into one
 * figure, which can be sorted and added up. Debit and credit are movements without a flag and pass
 * unchanged. Only parties with a difference get an entry in `differences`: of three parties with
 * 0, 2 and 1, two remain.
 */
export function toLinkedParties(answer: {
  rows: ConsolidatedPartyRow[];
  areas: string[];
  left_out: string;
}): LinkedParties {
  return {
    parties: answer.rows.map(row =>
      partyLine({
        id: row.account_id,
        name: row.account_name,
        legalName: row.legal_name,
        mobile: row.mobile,
        areas: row.areas,
        opening: signedBalance(row.opening, row.opening_is_credit),
        debit: row.debit,
        credit: row.credit,
        closing: signedBalance(row.closing, row.closing_is_credit),
        interest: signedBalance(row.interest, row.interest_is_credit),
        total: signedBalance(row.total, row.total_is_credit),
      }),
    ),
    areas: answer.areas,
    leftOut: answer.left_out,
    differences: answer.rows.flatMap(({ account_id: id, account_name: name, opening_differences: of }) =>
      of.length ? { id, name, of } : [],
    ),
  };
}
