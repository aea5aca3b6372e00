/*
 * Takes a tab from sign-in to open books. `DesktopLauncher` shows the sign-in form or, with a
 * session, `Companies`, which is keyed by user so that another account starts with fresh state.
 * `Companies` picks one company, derives a decision for it on each render, and lets an effect act
 * on that decision once nothing else is going on. `view` says which screen is shown, while
 * `attempted` keeps the effect from trying the same company over and over. `OpenView` only
 * displays the resulting state and offers the ways out by button and key.
 */
import type { SharedFileSet } from '@zarvo/native-contract/bridge';
import { lazy, type ReactNode, Suspense, useEffect, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { MAIN_CONTENT_ID } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { classNames } from '~/kit/theme/class-names';
import {
  assignSharedFilesStore,
  describeSharedFiles,
  dropSharedFiles,
  useSharedFiles,
} from '~/runtime/host/shared-files';
import { PageTitle } from '~/runtime/page-title';
import { yearOfPage } from '~/runtime/session/active-session';
import { clearActionOutcome, useActionState } from './action-state';
import { CompanyYearPicker } from './company-year-picker';
import styles from './launcher/launcher.module.css';
import { LauncherBands } from './launcher/launcher-header';
import { isBrowserCopy, launcherState } from './launcher/launcher-state';
import { useReopening } from './launcher/use-reopening';
import { autoAcceptMove, becomeMainDevice } from './main-device-actions';
import { mainDeviceOffer, openDecision } from './open-decision';
import { openYear } from './open-year';
import { OperationProgressBar } from './operation-progress-bar';
import { isJustCreatedStore, rememberedLauncherStore } from './remembered';
import { SharedCompanyChoice } from './shared-company-choice';
import { SignInForm } from './sign-in/sign-in-form';
import { signOut } from './sign-out';
import { type StoreDirectory, useStoreDirectory } from './store-directory';

/**
 * `lazy` needs a default export and the module has a named one, so it is wrapped here. The code
 * loads when the devices view is first rendered.
 */
const DevicesAndBackups = lazy(async () => ({
  default: (await import('./devices/devices-and-backups')).DevicesAndBackups,
}));

interface DesktopLauncherProps {
  /** Called when a year has opened. */
  onOpened: () => void;
  /** The choices of colours and text size, for the header. */
  appearance?: ReactNode;
}

/** The screen of a tab without open books: signs in, then opens the company's current year by itself. */
export function DesktopLauncher({ onOpened, appearance }: DesktopLauncherProps) {
  const directory = useStoreDirectory();
  const { session, deviceLabel, build, bridge } = directory;
  return (
    <LauncherBands
      email={session?.email}
      deviceLabel={deviceLabel}
      build={build}
      onSignOut={() => void signOut(bridge)}
      appearance={appearance}
    >
      <PageTitle title="Zarvo" />
      <main
        id={MAIN_CONTENT_ID}
        tabIndex={-1}
        className={styles.main}
        // Whatever asks for the keys here comes before an entry that waits for its books.
        onFocus={() => keysAhead.drop()}
      >
        {directory.session ? (
          <Companies key={directory.session.userId} directory={directory} onOpened={onOpened} />
        ) : (
          <SignInForm context={directory} />
        )}
      </main>
    </LauncherBands>
  );
}

/** What the launcher shows. `automatic`: it went to the devices by itself, for a step that the company needs first. */
type View = { kind: 'open' } | { kind: 'devices'; storeId: string; automatic: boolean } | { kind: 'create' };

function Companies({ directory, onOpened }: { directory: StoreDirectory; onOpened: () => void }) {
  const { stores, bridge, session } = directory;
  const action = useActionState();
  const reopening = useReopening();
  const [view, setView] = useState<View>({ kind: 'open' });
  const [picking, setPicking] = useState(false);
  /** The id of the company that was opened by itself, or tried. */
  const [attempted, setAttempted] = useState('');
  const { shared, storeId: sharedFor } = useSharedFiles();
  // With a single company there is nothing to ask, so the question comes up only for shared files
  // without a company in an account with two or more.
  const asksForCompany = shared !== null && !sharedFor && stores.length > 1;

  // A tab whose books went away gets its own year back.
  const year = yearOfPage();
  // In order of preference: the company the shared files were given to, the one of this page's
  // year, the one remembered from before.
  const wanted = [sharedFor, year?.storeId, rememberedLauncherStore()];
  // An id that is unset or no longer in the account finds nothing and the next one counts. With
  // stores A and B, no shared files, no year of the page and B remembered, B is taken; if B has
  // left the account, it is A, the first. Without stores the result is undefined.
  const store = wanted.map(id => stores.find(({ store_id }) => store_id === id)).find(Boolean) ?? stores[0];
  const input = store && directory.input(store, year?.ledgerId);
  const company = input ? { input, decision: openDecision(input) } : null;
  // An unanswered question about shared files counts as not idle. Otherwise the preferred company
  // would open before the user had said where the files belong.
  const idle = action.busy === '' && !reopening && !asksForCompany;

  // Does the one thing the decision allows without asking. Where neither branch fits, as with a
  // browser copy, nothing starts and the launcher's buttons are left to the user.
  const openByItself = () => {
    if (!company) return;
    const { decision } = company;
    const { store_id } = company.input.store;
    // Set before anything starts: the effect below runs after every render and would otherwise
    // begin the same opening again.
    setAttempted(store_id);
    // Comes before the look at `decision`, so a store that was just created is activated on this
    // device straight away, whatever the decision says.
    if (isJustCreatedStore(store_id) && mainDeviceOffer(company.input)?.kind === 'activate') {
      void becomeMainDevice(directory, company.input, onOpened);
    } else if (decision.kind === 'open' && !isBrowserCopy(company)) {
      void openYear(directory, company.input, onOpened);
    } else if (decision.kind === 'setup') {
      // `automatic` marks that the user didn't ask for this view, which lets the effect leave it
      // again once the company can be opened.
      setView({ kind: 'devices', storeId: store_id, automatic: true });
      clearActionOutcome();
    }
  };
  // Clearing `attempted` along with the view is what makes the launcher try the company once more
  // after the user comes back.
  const startOver = () => {
    setView({ kind: 'open' });
    setAttempted('');
  };
  // Has no dependency list on purpose of its guards: it looks at fresh values after every render,
  // and `idle`, `checking` and `attempted` decide whether anything happens.
  useEffect(() => {
    if (!company || !idle || company.input.checking) return;
    if (view.kind === 'open' && attempted !== company.input.store.store_id) openByItself();
    // The setup step is done. For example, a company sent to the devices with `setup` later gets
    // the decision `open`; this resets the view, and the next run of the effect opens the books.
    if (view.kind === 'devices' && view.automatic && company.decision.kind === 'open') startOver();
  });
  // Goes over all stores, not just the preferred one, since a move may concern any of them. It
  // runs after every render, so `autoAcceptMove` is called for the same store many times.
  useEffect(() => {
    if (!bridge) return;
    for (const each of stores) void autoAcceptMove(directory, directory.input(each), onOpened);
  });

  // The picker passes the company whose devices are wanted; the launcher's own button passes none
  // and gets the preferred one. As `automatic` is false, the effect doesn't take the user away
  // from here when the company becomes ready.
  const showDevices = (storeId = store?.store_id ?? '') => {
    setPicking(false);
    setView({ kind: 'devices', storeId, automatic: false });
  };
  const picker = (
    <CompanyYearPicker
      account={directory}
      open={picking}
      onClose={() => setPicking(false)}
      onOpened={onOpened}
      onDevices={showDevices}
    />
  );

  if (view.kind === 'devices') {
    return (
      <Suspense>
        <DevicesAndBackups
          account={directory}
          storeId={view.storeId}
          onBack={startOver}
          onOpened={onOpened}
        />
      </Suspense>
    );
  }
  if (view.kind === 'create') {
    const creating = { email: session?.email ?? '', onBack: startOver };
    return <SignInForm context={directory} creating={creating} />;
  }
  // Stands after the two views above, so a user who is in the devices or creating a store isn't
  // interrupted by the question.
  if (asksForCompany) {
    return (
      <SharedFilesQuestion
        shared={shared}
        directory={directory}
        onChoose={storeId => {
          assignSharedFilesStore(storeId);
          // The chosen company may have been tried already; without this reset the effect would
          // skip it.
          setAttempted('');
        }}
      />
    );
  }
  // `attempted` is narrowed to the company now shown, so a try of another one doesn't count for
  // it.
  const state = launcherState({
    directory,
    action,
    company,
    reopening,
    attempted: attempted === store?.store_id,
  });
  const tryAgain = () => {
    clearActionOutcome();
    if (store) directory.retryRegistration(store);
    // The reset waits for the refresh. Done earlier, it would let the effect decide by the
    // directory's old data and use up the new attempt.
    void directory.refresh().then(() => setAttempted(''));
  };
  return (
    <>
      <OpenView
        state={state}
        progress={action.progress ?? reopening?.progress ?? null}
        canPick={stores.length > 0}
        onPick={() => setPicking(true)}
        onDevices={store && (() => showDevices())}
        ways={
          <>
            {directory.signInNeed && (
              <Button look="primary" onClick={() => void signOut(bridge)}>
                Sign in again
              </Button>
            )}
            {!store && !directory.error && !directory.signInNeed && (
              <Button look="primary" onClick={() => setView({ kind: 'create' })}>
                Create your store
              </Button>
            )}
            {company && isBrowserCopy(company) ? (
              <Button look="primary" onClick={() => void openYear(directory, company.input, onOpened)}>
                Open the read-only copy
              </Button>
            ) : (
              directory.signInNeed !== 'expired' && (
                <Button look={store ? 'primary' : 'outline'} onClick={tryAgain}>
                  Try again
                </Button>
              )
            )}
          </>
        }
      />
      {picker}
    </>
  );
}

interface SharedFilesQuestionProps {
  shared: SharedFileSet;
  directory: StoreDirectory;
  onChoose: (storeId: string) => void;
}

/**
 * Offers two ways out: giving the files to a company, or putting this set aside by its id. Until
 * one of them is taken, `asksForCompany` holds back the opening.
 */
function SharedFilesQuestion({ shared, directory, onChoose }: SharedFilesQuestionProps) {
  return (
    <section className={styles.card}>
      <h1>Shared files</h1>
      <p className={styles.status}>{describeSharedFiles(shared.files)}</p>
      <SharedCompanyChoice account={directory} openStoreId="" onChoose={({ key }) => onChoose(key)} />
      <div className={styles.ways}>
        <Button onClick={() => dropSharedFiles(shared.id)}>Put aside</Button>
      </div>
    </section>
  );
}

interface OpenViewProps {
  state: ReturnType<typeof launcherState>;
  progress: ReturnType<typeof useActionState>['progress'];
  canPick: boolean;
  onPick: () => void;
  /**
   * Undefined where there is no company to show; then the button is left out and its key is
   * disabled.
   */
  onDevices: (() => void) | undefined;
  /** The buttons that mend what keeps the books from opening. */
  ways: ReactNode;
}

function OpenView({ state, progress, canPick, onPick, onDevices, ways }: OpenViewProps) {
  const { heading, status, failed, opening } = state;
  const buttons = useRef<HTMLDivElement>(null);
  // When opening ends, the buttons take the place of the progress bar and the first one gets the
  // focus. That happens only if the focus is on the body, so a field or dialog in use keeps it.
  useEffect(() => {
    if (!opening && document.activeElement === document.body) {
      buttons.current?.querySelector('button')?.focus({ preventScroll: true });
    }
  }, [opening]);
  // Registered regardless of `opening`, so both keys also work while the progress bar stands where
  // the buttons were.
  useScreenKeys({
    company: { run: onPick, enabled: canPick, label: 'Company and year' },
    details: { run: () => onDevices?.(), enabled: onDevices !== undefined, label: 'Devices and backups' },
  });
  return (
    <>
      <section className={styles.card}>
        <h1>{heading}</h1>
        <p role={failed ? 'alert' : 'status'} className={classNames(styles.status, failed && styles.failure)}>
          {status}
        </p>
        {opening ? (
          <OperationProgressBar progress={progress} label="Opening the books" className={styles.progress} />
        ) : (
          <div ref={buttons} className={styles.ways}>
            {ways}
            {canPick && (
              <Button onClick={onPick} {...shortcutProps('company')}>
                Company and year <KeyHint job="company" />
              </Button>
            )}
            {onDevices && (
              <Button onClick={onDevices} {...shortcutProps('details')}>
                Devices and backups <KeyHint job="details" />
              </Button>
            )}
          </div>
        )}
      </section>
      <KeyLegend keys={['help']} omit={['company', 'details']} />
    </>
  );
}
