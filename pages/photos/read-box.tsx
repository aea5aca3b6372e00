import { Button } from '~/kit/fields/button';
import { Spinner } from '~/kit/progress/spinner';
import type { BillReadRun } from '~/runtime/photo-bill/photo-bill';
import { formatElapsed, useElapsedSeconds } from './elapsed';
import styles from './reading.module.css';

/** The id of the box that shows the progress. While it is out of sight, a banner shows that instead. */
export const READ_PROGRESS_ID = 'read-progress';
/** How long a read usually takes; after that the text says that it takes longer. */
const USUAL_SECONDS = 80;

interface ReadBoxProps {
  reading: BillReadRun | null;
  /** The answer is there and is being made into lines. */
  finding?: boolean;
  signedOut: boolean;
  /** The sentence on why nothing can be read now; else empty. */
  blocked: string;
  /** A text on how many photos there are, and how large; else empty. */
  photos: string;
  /** These photos were read before, without success. */
  again: boolean;
  onRead: () => void;
}

/** The button that has the photos read, and how that goes on in its place. */
export function ReadBox(props: ReadBoxProps) {
  const { reading, finding = false, signedOut, blocked, photos, again, onRead } = props;
  if (finding) return <Reading seconds={null} text="Making the lines from your items…" />;
  if (reading) return <ReadingFor since={reading.since} signedOut={signedOut} />;
  return (
    <div className={styles.start}>
      <Button look="primary" disabled={blocked !== ''} onClick={onRead}>
        {again ? 'Read the bill again' : 'Read the bill'}
      </Button>
      {photos && <span className={styles.quiet}>{photos}</span>}
      {blocked && photos && <p className={styles.quiet}>{blocked}</p>}
    </div>
  );
}

function ReadingFor({ since, signedOut }: { since: number; signedOut: boolean }) {
  const seconds = useElapsedSeconds(since);
  const text = signedOut ? 'Sign in above to finish reading the bill.' : 'Reading the bill…';
  return <Reading seconds={seconds} text={text} />;
}

/** How far the bar is after so many seconds. Nobody knows how far a read is, so it slows down and never gets full. */
export function readPercent(seconds: number | null): number {
  const part = seconds === null ? 1 : 1 - Math.exp(-seconds / 40);
  return Math.min(95, Math.round(part * 100));
}

function Reading({ seconds, text }: { seconds: number | null; text: string }) {
  return (
    <div id={READ_PROGRESS_ID} role="status" className={styles.box}>
      <div className={styles.line}>
        <Spinner />
        <span>{text}</span>
        {seconds !== null && <Elapsed seconds={seconds} />}
      </div>
      <div className={styles.bar} aria-hidden="true">
        <div style={{ width: `${readPercent(seconds)}%` }} />
      </div>
      {seconds !== null && (
        <p className={styles.quiet}>
          {seconds > USUAL_SECONDS
            ? 'Taking longer than usual; the photos are still being read. '
            : 'Usually under a minute: each line is found in your items and the bill is checked. '}
          You can go to another screen or app; the bill waits here.
        </p>
      )}
    </div>
  );
}

export function Elapsed({ seconds }: { seconds: number }) {
  return (
    <span role="timer" aria-label={`${seconds} seconds`} className={styles.elapsed}>
      {formatElapsed(seconds)}
    </span>
  );
}
