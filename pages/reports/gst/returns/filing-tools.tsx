/*
 * Saves the files for the GST portal from the toolbar of a return. The table's CSV is built here
 * from the lines on the screen, while the JSON and the workbook of a month are downloaded from the
 * books. After such a download the remarks on that month go into state, which opens the dialog;
 * closing it empties them again. Each button runs through FileButton, which turns a failure into a
 * toast.
 */
import {
  downloadGstr1,
  downloadGstr1Workbook,
  type FilingRemark,
  getFilingRemarks,
} from '@zarvo/native-contract/books/reports/gst/gstr-1';
import { monthName } from '@zarvo/values/months';
import { useState } from 'react';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import type { Period } from '~/kit/report/period';
import { downloadFile, saveBlob } from '~/kit/report/save-file';
import { useOnceShown } from '~/kit/report/shown-answer';
import { toast } from '~/kit/toast/toast';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { wholeMonthOf } from '../gst-period';
import { FilingRemarks } from './filing-remarks';
import { gstReturnCsv } from './return-column';
import type { GstReturnType, GstReturnView } from './route';
import type { GstReturnSection } from './section';

interface FilingToolsProps {
  type: GstReturnType;
  view: GstReturnView;
  /**
   * Has to be the period that `section` was loaded for: the CSV takes its lines from the section,
   * but the dates in its name from here.
   */
  period: Period;
  section: GstReturnSection;
}

/** The buttons for the files that the GST portal takes: one table as it is shown, and a whole month of GSTR-1. */
export function FilingTools({ type, view, period: { start, end }, section }: FilingToolsProps) {
  const [remarks, setRemarks] = useState<FilingRemark[]>([]);
  // Null for purchases and for any range that is not a whole month, which hides the filing buttons
  // and the dialog.
  const month = type === 'gstr1' ? wholeMonthOf(start, end) : null;
  const saveTable = async () => {
    if (!section.lines.length) return;
    // The byte order mark in front tells spreadsheet programs that the text is UTF-8; without it
    // some of them garble letters outside ASCII.
    const text = `\uFEFF${gstReturnCsv(section.columns, section.lines)}`;
    const file = new Blob([text], { type: 'text/csv;charset=utf-8' });
    await saveBlob(file, `${type}-${view}-${start}-${end}.csv`);
  };
  const file = (path: string, extension: string) => async () => {
    if (!month) return;
    const choice = { ...month, exclude_irn_generated_invoices: 'false' };
    const query = extension === 'json' ? { ...choice, download: 'true' } : choice;
    // Fetched before the download but shown only after it. If either call fails, no remarks appear
    // about a file that was not saved.
    const { data } = await callBooks(getFilingRemarks, { query: month });
    await downloadFile(path, query, `GSTR-1 ${month.year}-${month.month}.${extension}`);
    setRemarks(data);
  };
  return (
    <>
      <FileButton label="Portal CSV" disabled={section.lines.length === 0} save={saveTable} />
      {month && (
        <>
          <FileButton label="Filing JSON" save={file(downloadGstr1.path, 'json')} />
          <FileButton label="Filing Excel" save={file(downloadGstr1Workbook.path, 'xlsx')} />
          <FilingRemarks
            month={`${monthName(start)} ${month.year}`}
            remarks={remarks}
            onClose={() => setRemarks([])}
          />
        </>
      )}
    </>
  );
}

/** The toast that tells why a file was refused. It stays while the user goes through what it names. */
const REFUSED_FILE = 'portal-file';

interface FileButtonProps {
  label: string;
  disabled?: boolean;
  save: () => Promise<void>;
}

function FileButton({ label, disabled, save }: FileButtonProps) {
  const run = useOnceShown(() => {
    // The toast closes, since what it named may be corrected by now.
    toast.close(REFUSED_FILE);
    // The shared id lets the next run of any of these buttons close this toast, and a duration of
    // 0 keeps it open until then.
    return save().catch((error: unknown) =>
      toast.error(errorMessage(error), { id: REFUSED_FILE, durationMs: 0 }),
    );
  });
  return (
    <button type="button" className={toolbarButtonClass()} disabled={disabled} onClick={run}>
      {label}
    </button>
  );
}
