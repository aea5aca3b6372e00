/*
 * Shows how far a print has come and offers to stop it, by the button or by the screen's back key,
 * which both run the same callback.
 */
import { Button } from '../fields/button';
import { focusWhen } from '../keyboard/focus-rules';
import { KeyHint } from '../keyboard/key-hint';
import { useScreenKeys } from '../keyboard/screen-keys';
import { Progress } from '../progress/progress';
import styles from './print-progress.module.css';

interface PrintProgressProps {
  /**
   * From 0 to 100: laying out fills the first half, drawing the documents the second.
   */
  percent: number;
  /** "2 of 5", where one document isn't enough. */
  part: string;
  stop: () => void;
}

export function PrintProgress({ percent, part, stop }: PrintProgressProps) {
  useScreenKeys({ back: { run: stop, label: 'Stop printing', when: focusWhen.anywhere } });
  return (
    <div className={styles.preparing}>
      <div className={styles.text}>
        {part ? `Printing part ${part}…` : 'Preparing the print…'}
        <Button size="small" onClick={stop}>
          Stop <KeyHint job="back" />
        </Button>
      </div>
      <Progress value={percent} label="Preparing the print" />
    </div>
  );
}
