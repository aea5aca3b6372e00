import { isNoteType } from '@zarvo/bill-model/document-types';
import { type DeliveryPlace, type IrpDuties, placeProblem, transportProblem } from '@zarvo/bill-model/irp';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { EwbDetails, PortalNotice } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { type ToggleEvent, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { useFocusAfterSaving } from '~/kit/form/focus-after-saving';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { toast } from '~/kit/toast/toast';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { generateEwb, generateIrn } from '~/runtime/bills/portal-actions';
import { refreshAnswers, reloadAccounting } from '~/runtime/books/query-cache';
import { ControlSignIn } from '~/stores/control-sign-in';
import { documentNumber, documentWord } from '../model';
import { DeliveryFields } from './delivery-fields';
import styles from './irp.module.css';
import { type AskedOfIrp, failureText, IrpErrorTable, refusedFields } from './irp-refusal';
import { missingPlace } from './model';
import { NO_TRANSPORT, TransportFields } from './transport-fields';

interface IrpActionsProps {
  invoice: SavedInvoice;
  duties: IrpDuties;
}

/**
 * How soon after a change of the bill a press of the save key still belongs to that. Whoever presses it a few times
 * over files nothing by it.
 */
const HURRIED_MS = 500;

/** The toast that tells why the last try failed; the next one closes it. */
const PROBLEM_TOAST = 'irp-problem';

/** Gets from the portal what the bill still owes it. */
export function IrpActions({ invoice, duties }: IrpActionsProps) {
  const { id, irn_details } = invoice;
  const hasIrn = Boolean(irn_details?.irn?.trim());
  const owesEinvoice = duties.eInvoice && !hasIrn;
  const [transport, setTransport] = useState(NO_TRANSPORT);
  const [typed, setTyped] = useState<DeliveryPlace>({ pincode: '', place: '' });
  const [refused, setRefused] = useState<{ what: AskedOfIrp; fields: [string, string][] } | null>(null);
  const [running, setRunning] = useState(false);
  /** Tells that a request has begun: two quick presses come before the buttons are drawn disabled. */
  const started = useRef(false);
  const panel = useRef<HTMLDetailsElement>(null);
  const pressedAt = useRef(Number.NEGATIVE_INFINITY);
  const focusAfterRunning = useFocusAfterSaving(running);
  const missing = missingPlace(
    invoice,
    duties,
    refused?.fields.map(([field]) => field),
  );
  const delivery: Partial<DeliveryPlace> = {
    ...(missing.pincode && { pincode: typed.pincode }),
    ...(missing.place && { place: typed.place }),
  };

  const generate = async (what: AskedOfIrp, send: () => Promise<PortalNotice>) => {
    if (started.current) return;
    setRefused(null);
    toast.close(PROBLEM_TOAST);
    const problem = what === 'e-invoice' ? placeProblem(delivery) : transportProblem(transport, delivery);
    if (problem) {
      toast.error(problem, { id: PROBLEM_TOAST });
      // The pincode is typed next, where it is what is missing.
      panel.current?.querySelector<HTMLElement>('input:required:invalid')?.focus();
      return;
    }
    started.current = true;
    const pressed = document.activeElement;
    setRunning(true);
    try {
      const answer = await send();
      if (answer) {
        const detail = `${documentWord(invoice)} ${documentNumber(invoice)}`;
        toast.warning(answer.notice, { id: PROBLEM_TOAST, durationMs: 0, detail });
      }
      if (panel.current) reloadAccounting();
      else tellElsewhere(invoice, what);
    } catch (error) {
      const fields = refusedFields(error);
      if (!panel.current) tellElsewhere(invoice, what, error);
      else if (fields) setRefused({ what, fields });
      else toast.error(failureText(error, what), { id: PROBLEM_TOAST });
      focusAfterRunning(() => pressed);
      // All is asked for anew, since the e-invoice may have been made although its e-way bill was not.
      refreshAnswers();
    } finally {
      started.current = false;
      setRunning(false);
    }
  };
  const generateEinvoice = (details?: EwbDetails) =>
    void generate(details ? 'e-invoice and e-way bill' : 'e-invoice', () =>
      generateIrn(id, details, delivery.pincode === undefined ? {} : { ToPincode: delivery.pincode }),
    );
  const generateEwayBill = () =>
    void generate('e-way bill', () => {
      const { pincode: ToPincode, place } = delivery;
      const added = {
        ...(ToPincode !== undefined && { ToPincode }),
        ...(place !== undefined && { ToPlace: place.trim() }),
      };
      return generateEwb(id, transport, added);
    });

  const actions = [
    owesEinvoice && { label: 'Generate e-invoice', run: () => generateEinvoice() },
    owesEinvoice &&
      duties.ewayBill && {
        label: 'Generate e-invoice and e-way bill',
        run: () => generateEinvoice(transport),
      },
    !owesEinvoice && duties.ewayBill && { label: 'Generate e-way bill', run: generateEwayBill },
  ].filter(action => action !== false);
  const main = actions.at(-1);
  /**
   * Whether a transport was typed. Most bills need no e-way bill: it is made by its key, and by Enter only once its
   * transport is typed.
   */
  const hasTransport = Object.values(transport).some(Boolean);
  const next = hasTransport ? main : actions[0];
  const title = panelTitle(duties, hasIrn);
  const isTouch = useTouchMode();
  const press = ({ timeStamp }: KeyboardEvent) => {
    const isHurried = timeStamp - pressedAt.current < HURRIED_MS;
    pressedAt.current = timeStamp;
    if (!panel.current?.open || !panel.current.contains(document.activeElement)) show(panel.current);
    else if (hasTransport || !isHurried) next?.run();
  };
  // A phone has no keys, and its bar of buttons would only repeat those below.
  useScreenKeys({ save: { run: press, label: title, enabled: !running && !isTouch } });

  return (
    <details ref={panel} className={styles.panel} onToggle={startInOpened}>
      <summary>{title}</summary>
      <ControlSignIn />
      <form onKeyDown={handleFormKeyDown} onSubmit={event => event.preventDefault()}>
        <fieldset disabled={running} className={styles.fields}>
          {refused && (
            <IrpErrorTable
              what={hasIrn ? 'e-way bill' : refused.what}
              fields={refused.fields}
              asksPincode={missing.pincode}
              isNote={isNoteType(invoice.invoice_type)}
            />
          )}
          {running && <p role="status">Generating document…</p>}
          {duties.ewayBill && <TransportFields details={transport} onChange={setTransport} />}
          <DeliveryFields
            delivery={delivery}
            onChange={part => setTyped(before => ({ ...before, ...part }))}
          />
          <div className={styles.buttons}>
            {actions.map(action => (
              <Button
                key={action.label}
                look={actions.length > 1 && action === main ? 'primary' : 'outline'}
                onClick={action.run}
                data-enter-skip={hasTransport && action !== next ? '' : undefined}
                {...(action === next && shortcutProps('save'))}
              >
                {action.label} {action === next && <KeyHint job="save" />}
              </Button>
            ))}
          </div>
        </fieldset>
      </form>
    </details>
  );
}

function startInOpened({ target, currentTarget }: ToggleEvent<HTMLDetailsElement>): void {
  // Lists within the panel tell of their opening here, too: that isn't about the panel.
  if (target !== currentTarget || !currentTarget.open) return;
  if (!currentTarget.querySelector('form :focus')) startTyping(currentTarget);
}

/** Opens the panel and focuses it at once: the next key may already be the first of what is typed. */
function show(panel: HTMLDetailsElement | null): void {
  if (!panel) return;
  panel.open = true;
  startTyping(panel);
}

function startTyping(panel: HTMLDetailsElement): void {
  panel.querySelector<HTMLElement>('form :is(input, button)')?.focus();
  panel.scrollIntoView({ block: 'nearest' });
}

function panelTitle({ eInvoice, ewayBill }: IrpDuties, hasIrn: boolean): string {
  if (hasIrn || !eInvoice) return 'Generate e-way bill';
  return ewayBill ? 'Generate e-invoice / e-way bill' : 'Generate e-invoice';
}

/**
 * Tells on another screen what became of this bill. The portal takes its time, and whoever has gone on to the next bill
 * types on there.
 */
function tellElsewhere(invoice: SavedInvoice, what: AskedOfIrp, error?: unknown): void {
  const name = `${documentWord(invoice)} ${documentNumber(invoice)}`;
  if (error === undefined) {
    toast.success(`${name} has its ${what}`);
    refreshAnswers();
    return;
  }
  const fields = refusedFields(error);
  const reasons = fields?.map(([, reason]) => reason) ?? [];
  const sentence = fields ? `The ${what} was not generated.` : failureText(error, what);
  toast.error(sentence, { detail: [name, ...reasons].join(' · ') });
}
