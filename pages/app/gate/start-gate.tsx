import type { DesktopTabContext } from '@zarvo/native-contract/bridge';
import { messageOf } from '@zarvo/values/message-of';
import {
  Fragment,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Button } from '~/kit/fields/button';
import { forgetYearToReopen, screensIdentity } from '~/runtime/desktop-tab/tab-context';
import { connectHost } from './connect-host';
import { Opening } from './opening';
import { reopenYear } from './reopen-year';
import styles from './start-gate.module.css';

type HostState = { kind: 'connecting' } | { kind: 'ready' } | { kind: 'failed'; sentence: string };

interface StartGateProps {
  /** Leads to another address of the application. */
  goTo: (href: string) => void;
  children: ReactNode;
}

/**
 * Shows the screens once the page's host is there, and starts them over with every other account or year, and wherever
 * the books are edited from another device on, unless something is being typed that only its screen has.
 */
export function StartGate({ goTo, children }: StartGateProps) {
  const [attempt, setAttempt] = useState(0);
  const [host, setHost] = useState<HostState>({ kind: 'connecting' });
  const [context, setContext] = useState<DesktopTabContext | null>(null);

  // The page is connected before anything is painted, since what the document itself says stands there already.
  // biome-ignore lint/correctness/useExhaustiveDependencies: every attempt connects anew
  useLayoutEffect(() => {
    const stop = new AbortController();
    connectHost(setContext, stop.signal).then(
      () => !stop.signal.aborted && setHost({ kind: 'ready' }),
      (error: unknown) => {
        const reason = messageOf(error, 'unknown error');
        if (!stop.signal.aborted) {
          setHost({ kind: 'failed', sentence: `Unable to start the device connection: ${reason}` });
        }
      },
    );
    return () => stop.abort();
  }, [attempt]);

  const reopening = useReopenedYear(host.kind === 'ready' ? context : null, setContext, goTo, attempt);

  const tryAgain = () => {
    setHost({ kind: 'connecting' });
    setAttempt(attempt + 1);
  };

  if (host.kind === 'connecting') return <Opening />;
  if (host.kind === 'failed') {
    return (
      <div className="opening">
        <p role="alert">{host.sentence}</p>
        <Button onClick={tryAgain}>Try again</Button>
      </div>
    );
  }
  return (
    <>
      {reopening.failure && (
        <div className={styles.failure} role="alert">
          <span>{reopening.failure}</span>
          <Button
            size="small"
            onClick={() => {
              reopening.forget();
              tryAgain();
            }}
          >
            Retry opening tab
          </Button>
        </div>
      )}
      <Fragment key={screensIdentity()}>{children}</Fragment>
    </>
  );
}

/** Opens the year that the tab had before the application closed, once for each. */
function useReopenedYear(
  context: DesktopTabContext | null,
  setContext: (context: DesktopTabContext) => void,
  goTo: (href: string) => void,
  attempt: number,
) {
  const leadOn = useEffectEvent(goTo);
  const lastAccount = useRef<string>(undefined);
  const lastOpening = useRef('');
  const [failure, setFailure] = useState('');

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new attempt opens the year again
  useEffect(() => {
    if (!context) return;
    const { tabId, account, session, restore } = context;
    if (account?.userId !== lastAccount.current) lastOpening.current = '';
    lastAccount.current = account?.userId;
    if (!account || session || !restore) {
      setFailure('');
      return;
    }
    const opening = JSON.stringify([tabId, account.userId, restore]);
    if (opening === lastOpening.current) return;
    lastOpening.current = opening;
    setFailure('');
    reopenYear(restore).then(outcome => {
      if (outcome.kind === 'failed') {
        setFailure(outcome.sentence);
        forgetYearToReopen();
      }
      if (outcome.kind !== 'opened') return;
      setFailure('');
      setContext(outcome.context);
      if (outcome.goTo) leadOn(outcome.goTo);
    });
  }, [context, attempt, setContext]);

  return {
    failure,
    forget: () => {
      lastOpening.current = '';
    },
  };
}
