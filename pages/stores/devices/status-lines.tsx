import { Button } from '~/kit/fields/button';
import { classNames } from '~/kit/theme/class-names';
import { useActionState } from '../action-state';
import { OperationProgressBar } from '../operation-progress-bar';
import { busyMessage } from '../operation-text';
import styles from './devices.module.css';

/** What the running action does, or how the last one ended. */
export function StatusLine({ registerError }: { registerError: string }) {
  const { busy, error, moveError, notice, progress } = useActionState();
  const problem = error || moveError;
  const text = busyMessage(busy, progress) || problem || notice || registerError;
  const failed = !busy && Boolean(problem || (!notice && registerError));
  return (
    <div role={failed ? 'alert' : 'status'} className={classNames(styles.status, failed && styles.failure)}>
      {text}
      {busy && <OperationProgressBar progress={progress} label={text} className={styles.progress} />}
    </div>
  );
}

interface PlanLineProps {
  text: string;
  button: string;
  busy: boolean;
  onAsk: () => void;
}

/** What this device may do about the main device. */
export function PlanLine({ text, button, busy, onAsk }: PlanLineProps) {
  return (
    <div className={styles.plan}>
      <span>{text}</span>
      {button && (
        <Button size="small" disabled={busy} onClick={onAsk}>
          {button}
        </Button>
      )}
    </div>
  );
}
