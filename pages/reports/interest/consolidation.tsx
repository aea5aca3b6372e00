import type { OpeningDifference } from '@zarvo/native-contract/books/reports/interest/consolidated';
import type { ReactNode } from 'react';
import { formatBalance } from '~/kit/figures/formats';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { PageTitle } from '~/runtime/page-title';
import { isSnapshotReadonly } from '~/runtime/session/runtime-config';
import { signedBalance } from '../ledgers/ledger-answers';
import styles from './consolidation.module.css';

interface ConsolidationGateProps {
  title: string;
  children: ReactNode;
}

/**
 * Shows a report over several companies only where their books are. They lie on the shop's own computer: a page that
 * shows a backup from elsewhere has none of them.
 */
export function ConsolidationGate({ title, children }: ConsolidationGateProps) {
  if (!isSnapshotReadonly()) return children;
  return (
    <>
      <PageTitle title={title} />
      <WorkbenchHeader title={title} />
      <p className={styles.notice}>
        Zarvo Online has only this year's backup, not the books of other companies and years. Use this report
        in the Zarvo app.
      </p>
    </>
  );
}

interface OpeningAlertsProps {
  /** A sentence for each difference, with its two balances. */
  differences: readonly OpeningDifference[];
  sentence: (entity: string, recorded: string, expected: string) => string;
}

/** Warns of openings that a year records and that the year before doesn't close with. */
export function OpeningAlerts({ differences, sentence }: OpeningAlertsProps) {
  return differences.map(difference => {
    const { database_id, entity } = difference;
    const recorded = signedBalance(difference.recorded, difference.recorded_is_credit);
    const expected = signedBalance(difference.expected, difference.expected_is_credit);
    return (
      <p key={database_id} role="alert" className={styles.alert}>
        {sentence(entity, formatBalance(recorded), formatBalance(expected))}
      </p>
    );
  });
}
