/*
 * Draws the bar of a running operation from the result of donePercent, so a null progress or an
 * unknown total reaches Progress as null, not as 0.
 */
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import { Progress } from '~/kit/progress/progress';
import { donePercent } from './operation-text';

interface OperationProgressBarProps {
  progress: OperationProgress | null;
  label: string;
  className?: string | undefined;
}

export function OperationProgressBar({ progress, label, className }: OperationProgressBarProps) {
  return (
    <div className={className}>
      <Progress value={donePercent(progress)} label={label} />
    </div>
  );
}
