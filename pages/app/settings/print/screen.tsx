/*
 * Edits the fonts that the books are printed in, with a live preview, and offers this computer's
 * printer where there is a list of them. The stored fonts come from the query, while the user's
 * own picks are kept apart together with the values they were made against. What the fields show
 * is the two laid over each other, worked out anew on each render. Saving repeats that overlay on
 * freshly read settings, so that changes made elsewhere to other fonts survive. The printer field
 * stands outside all this and has no part in the save.
 */
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import {
  getPrintSettings,
  putPrintSettings,
} from '@zarvo/native-contract/books/print-settings/print-settings';
import { useState } from 'react';
import { hasPrinterList } from '~/bills/print-choices';
import { ToolButton } from '~/kit/document/tool-button';
import { SelectField } from '~/kit/fields/select';
import { useFocusKept } from '~/kit/form/focus-after-saving';
import { tellOverruled } from '~/kit/form/overruled';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { SaveHint } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { useUnsavedEdits } from '~/kit/question/unsaved-edits';
import { printSettingsQuery, useReportPrintFont } from '~/kit/report/print/print-font';
import { ErrorLine } from '~/kit/screen/error-line';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { overruledFields, typeOn, withOwnChanges } from '~/runtime/books/own-changes';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import {
  fontChoice,
  overruledFonts,
  PRINT_FONT_KINDS,
  PRINT_PREVIEW_SAMPLES,
  type PrintFontKind,
  printFontLabel,
  sampleForKind,
} from './model';
import { PrintPreview } from './preview';
import { PrinterField } from './printer-field';
import styles from './screen.module.css';

const TITLE = 'Print Settings';
const NO_FONTS = { bills: '', vouchers: '', reports: '' };
/**
 * With typed and seen alike there is no change of one's own, so the fields show just what is
 * stored.
 */
const NOTHING_CHOSEN = { typed: NO_FONTS, seen: NO_FONTS };
/**
 * The single 0, 8 and O stand next to each other so that their shapes can be compared.
 */
const FONT_SAMPLE_TEXT = '₹1,08,000.00  0 8 O  AB/PS/2466';

/** The width of the fields, in which the longest font's description has room. */
const FIELD_WIDTH = '44rem';
/**
 * Each sample is listed under the label of the kind whose font it uses: "Bill, half page" comes
 * under "Bills & notes".
 */
const PREVIEWS = PRINT_PREVIEW_SAMPLES.map(({ id, label, kind }) => ({
  value: id,
  label,
  group: PRINT_FONT_KINDS.find(one => one.id === kind)?.label ?? '',
}));

/** The printer of this computer, and the fonts of everybody who prints these books. */
export function Screen() {
  const readOnly = isReadOnlyRuntime(useRuntime());
  const client = useQueryClient();
  const { data: settings, error, refetch } = useQuery(printSettingsQuery);
  const [own, setOwn] = useState(NOTHING_CHOSEN);
  const save = useMutation({
    mutationFn: async () => {
      // Asks the books again instead of using the cached settings, which may be older than
      // somebody else's save. fontChoice drops the list of fonts, so the body holds the three
      // kinds alone.
      const newest = fontChoice(await callBooks(getPrintSettings));
      const body = withOwnChanges(newest, own.typed, own.seen);
      const saved = await callBooks(putPrintSettings, { body });
      // Comes after the save, so a refused one reports nothing as overruled. If Vouchers was
      // narrow when the user picked wide and is plain by now, the message names Vouchers and
      // Plain.
      tellOverruled(overruledFonts(overruledFields(newest, own.typed, own.seen), saved.fonts));
      return saved;
    },
    onSuccess: saved => {
      // The cache has to hold the saved fonts when the own picks are dropped; otherwise the fields
      // would fall back to the fonts from before the save. No pick is lost by dropping them, as
      // the font fields are disabled while saving.
      client.setQueryData(printSettingsQuery.queryKey, saved);
      setOwn(NOTHING_CHOSEN);
    },
  });
  useFocusKept(save.isPending);
  const [sample, setSample] = useState<(typeof PRINT_PREVIEW_SAMPLES)[number]>(PRINT_PREVIEW_SAMPLES[0]);

  const stored = settings ? fontChoice(settings) : NO_FONTS;
  const chosen = withOwnChanges(stored, own.typed, own.seen);
  // Compares the outcome and not the clicks: going from Narrow to Wide and back to Narrow leaves
  // nothing to save.
  const changed = PRINT_FONT_KINDS.some(({ id }) => chosen[id] !== stored[id]);
  useUnsavedEdits(changed, { saving: save.isPending });
  const canSave = !readOnly && changed && !save.isPending;
  // The button, the save key and the form's submit all end here. Submitting doesn't look at the
  // disabled button, so the check has to be made here too, and it also stops a second save while
  // one is running.
  const saveFonts = () => {
    if (canSave) save.mutate();
  };
  const chooseFont = (kind: PrintFontKind, font: string) => {
    // Clears the outcome of the last save. Without this an old error would stay beside the new
    // pick, and picking the stored font again would bring back the message that the fonts were
    // saved.
    save.reset();
    setOwn(before => typeOn(before, stored, { [kind]: font }));
    // Picking a font for Vouchers while a bill is shown switches to the receipt; picking one for
    // Bills leaves a half-page bill where it is.
    setSample(sampleForKind(sample, kind));
  };
  useScreenKeys({ save: readOnly ? undefined : { run: saveFonts, enabled: canSave } });

  // Taken from the picks and not from the stored fonts, so the preview shows a font before it is
  // saved.
  const shownFont = chosen[sample.kind];
  // Also decides where the focus starts: on the printer field if there is one, otherwise on the
  // first font field.
  const listsPrinters = hasPrinterList();
  return (
    <>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} help={<Help />}>
        {!readOnly && (
          <ToolButton
            job="save"
            label={save.isPending ? 'Saving…' : 'Save'}
            look="primary"
            disabled={!canSave}
            onClick={saveFonts}
          />
        )}
      </WorkbenchHeader>
      <div className={styles.screen}>
        <ErrorLine error={error} onRetry={() => void refetch()} />
        <form
          aria-label="Print fonts"
          onKeyDown={handleFormKeyDown}
          onSubmit={event => {
            // Without this the browser would submit the form itself and load the page anew, losing
            // the picks.
            event.preventDefault();
            saveFonts();
          }}
        >
          {listsPrinters && <PrinterField />}
          {PRINT_FONT_KINDS.map(({ id, label }, index) => (
            <div key={id} className={styles.row}>
              <SelectField
                label={label}
                fieldWidth={FIELD_WIDTH}
                data-autofocus={index === 0 && !listsPrinters ? '' : undefined}
                disabled={readOnly || save.isPending}
                options={(settings?.fonts ?? []).map(font => ({
                  value: font.id,
                  label: printFontLabel(font),
                }))}
                value={chosen[id]}
                onValueChange={font => chooseFont(id, font)}
              />
              <FontSample font={chosen[id]} />
            </div>
          ))}
          <div className={styles.row}>
            <SelectField
              label="Preview"
              fieldWidth={FIELD_WIDTH}
              options={PREVIEWS}
              value={sample.id}
              onValueChange={chosen =>
                setSample(PRINT_PREVIEW_SAMPLES.find(({ id }) => id === chosen) ?? sample)
              }
            />
            <span className={styles.muted}>
              in {settings?.fonts.find(({ id }) => id === shownFont)?.label ?? '…'}
            </span>
          </div>
        </form>
        <div role="status" className={styles.status}>
          {save.error ? (
            <span className={styles.failed}>{errorMessage(save.error)}</span>
          ) : save.isSuccess && !changed ? (
            'Print fonts saved. The next print uses them.'
          ) : changed ? (
            <SaveHint>Changed</SaveHint>
          ) : (
            readOnly && 'Read-only copy: change these in the desktop app.'
          )}
        </div>
        {shownFont && <PrintPreview sample={sample} font={shownFont} />}
      </div>
      <KeyLegend keys={['next', 'move', 'save', 'back']} />
    </>
  );
}

function FontSample({ font }: { font: string }) {
  // Until the font has loaded the text is hidden but keeps its room, so it is never seen in a
  // fallback font. The quotes keep a family name with spaces or digits in one piece.
  const loaded = useReportPrintFont(font);
  return (
    <span
      aria-hidden="true"
      className={styles.sample}
      style={{ fontFamily: loaded && `"${loaded.family}"`, visibility: loaded ? undefined : 'hidden' }}
    >
      {FONT_SAMPLE_TEXT}
    </span>
  );
}

function Help() {
  return (
    <>
      <p>
        Printer is where Save & print (F10) sends bills, notes and voucher slips on this computer, with no
        print dialog: its default printer or the one chosen. Ask each time shows the dialog instead. It is
        kept on this computer at once (other computers and phones keep their own), and the arrow beside Save &
        print on a bill still prints one bill on another printer or as a PDF.
      </p>
      <p>
        The fonts this company's prints are set in: one for bills, returns and notes, one for receipt,
        payment, journal and note slips, and one for report prints (F10 on a report). The choice is kept in
        the books, so every computer and phone printing these books uses it. Every font draws a plain 0 that
        is not mistaken for an 8.
      </p>
      <p>
        Preview shows the newest saved document of the kind chosen (a made-up one when the books have none
        yet) in the font chosen, before it is saved. Bills are laid out on a grid of narrow characters: a
        wider font prints a little smaller so that every column still fits. Enter moves to the next field and
        F3 saves.
      </p>
    </>
  );
}
