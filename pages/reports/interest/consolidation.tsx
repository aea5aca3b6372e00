import type { OpeningDifference } from '@zarvo/native-contract/books/reports/interest/consolidated';
import type { ReactNode } from 'react';
import { formatDrCr } from '~/kit/figures/formats';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { PageTitle } from '~/runtime/page-title';
import { isSnapshotReadonly } from '~/runtime/session/runtime-config';
import styles from './consolidation.module.css';

interface ConsolidationGateProps {
  title: string;
  children: ReactNode;
}

/** Other companies' books lie on this computer alone: a page that shows a backup from elsewhere has none of them. */
export function ConsolidationGate({ title, children }: ConsolidationGateProps) {
  if (!isSnapshotReadonly()) return children;
  return (
    <>
      <PageTitle title={title} />
      <WorkbenchHeader title={title} />
      <p className={styles.notice}>
        Zarvo Online has only this year’s backup, not the books of other companies and years. Use this report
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

/** Openings that a year records and that the year before doesn't close with. */
export function OpeningAlerts({ differences, sentence }: OpeningAlertsProps) {
  return differences.map(difference => {
    const { database_id, entity, recorded, expected } = difference;
    const [own, before] = [
      formatDrCr(recorded, difference.recorded_is_credit) || '0.00',
      formatDrCr(expected, difference.expected_is_credit) || '0.00',
    ];
    return (
      <p key={database_id} role="alert" className={styles.alert}>
        {sentence(entity, own, before)}
      </p>
    );
  });
}
