import { type KeyboardEvent, useEffect, useRef } from 'react';
import { keepsNames } from '~/kit/choose/unchosen-names';
import { moveByArrow } from '~/kit/keyboard/arrow-moves';
import { enterToNextField } from '~/kit/keyboard/enter-navigation';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { useAskAgain } from '~/kit/screen/ask-again';
import { ErrorLine } from '~/kit/screen/error-line';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { QrScanner } from '~/photos/qr-scanner';
import { isTouchMode, usePhoneLayout } from '~/runtime/appearance/input-mode';
import { PageTitle } from '~/runtime/page-title';
import { resumeBillRead } from '~/runtime/photo-bill/bill-read-run';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { useControlSession } from '~/stores/control-session';
import { ControlSignIn } from '~/stores/control-sign-in';
import { OutsideYear } from '~/stores/outside-year';
import { BillSection } from './bill-section';
import { ChecksList } from './checks-list';
import { FinishBar } from './finish-bar';
import { LinesSection } from './lines-section';
import styles from './photo-bill.module.css';
import { PhotoBillHelp } from './photo-bill-help';
import { PhotoBillTotals } from './photo-bill-totals';
import { PhotosSection } from './photos-section';
import { StartOver } from './start-over';
import { type FinishBill, useFinishBill } from './use-finish-bill';
import { useMissingFromBill } from './use-missing-from-bill';
import { type PhotoBillEntry, usePhotoBillEntry } from './use-photo-bill-entry';
import { useShownResult } from './use-shown-result';

/** The way from the photos to the bill: each part is shown once it has something to show. */
export function PhotoBillScreen() {
  const entry = usePhotoBillEntry();
  const finish = useFinishBill(entry);
  const { addSupplierFromRead, addItem } = useMissingFromBill(entry);
  const { bill, checks, loadError, toSave } = entry;
  const { photos, qr, header, fields, read, reading } = bill;
  const session = useControlSession();
  const phone = usePhoneLayout();
  const screen = useRef<HTMLDivElement>(null);
  useShownResult(bill);
  const askAgain = useAskAgain();

  useEffect(() => {
    // While the bill was loaded, there was nothing yet for the focus to begin at.
    if (!isTouchMode() && !focusedElement()) focusMainStart();
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a read that no page waits for is taken up again.
  useEffect(resumeBillRead, [session, reading]);

  if (loadError) return <ErrorLine error={loadError} onRetry={askAgain} />;

  const pressKey = (event: KeyboardEvent) => {
    if (!enterToNextField(event, screen.current)) moveByArrow(event, screen.current);
  };
  const disabled = finish.isBusy || finish.isReading;
  const totals = read && <PhotoBillTotals header={header} totals={toSave.totals} tax={toSave.tax} />;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keys go from field to field
    <div ref={screen} {...keepsNames} className={styles.screen} onKeyDown={pressKey}>
      <PageTitle title="Bill from photos" />
      <WorkbenchHeader title="Bill from photos" beside={<PhotoBillHelp />}>
        {(photos.length > 0 || qr || header) && <StartOver bill={bill} finish={finish} />}
      </WorkbenchHeader>
      <OutsideYear isEntry />
      <ControlSignIn purpose="read bills from photos" />
      <Scanner open={bill.scanning} />
      <div className={styles.columns}>
        <PhotosSection
          bill={bill}
          signedOut={!session}
          blocked={session ? blockedReason(entry, finish) : 'Sign in above to read the photos.'}
        />
        {header && fields && (
          <div className={styles.made}>
            <BillSection
              entry={entry}
              header={header}
              fields={fields}
              disabled={finish.isBusy}
              onAddSupplier={() => void addSupplierFromRead()}
            />
            {read && <LinesSection entry={entry} disabled={disabled} addItem={addItem} />}
            {phone && totals}
            <ChecksList checks={checks} notes={read?.result.notes ?? ''} />
          </div>
        )}
      </div>
      {/* What the lines come to stays in sight, where there is room for it. */}
      <FinishBar bill={bill} finish={finish} totals={!phone && totals} />
    </div>
  );
}

function Scanner({ open }: { open: boolean }) {
  return (
    <QrScanner
      open={open}
      onClose={() => updatePhotoBill(now => ({ ...now, scanning: false }))}
      onFound={qr =>
        updatePhotoBill(now => {
          const found = { ...now, scanning: false, qr };
          // What was read already stays. Before that, the code tells whose bill it is, so that earlier answers to this
          // go.
          return now.read ? found : { ...found, header: null, party: null, fields: null };
        })
      }
    />
  );
}

function blockedReason({ bill, checks, isHistoryPending }: PhotoBillEntry, { canWrite }: FinishBill): string {
  if (!canWrite) return 'The books cannot be changed now, so nothing can be read.';
  if (!bill.photos.length) return 'Photograph the bill first.';
  const stop = checks.find(({ level }) => level === 'stop');
  if (stop) return stop.text;
  return isHistoryPending ? 'Looking up what the supplier sold before…' : '';
}
