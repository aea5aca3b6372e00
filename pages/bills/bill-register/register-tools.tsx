/*
 * Draws the register's toolbar: new bill, export and the print buttons. The list of changes has a
 * single print button, while the plain list prints either the bills themselves or a list of them,
 * each with its own choice of layout. The layouts are kept in the page's search through `patch`,
 * and the work is done by the callbacks passed in.
 */
import { Link } from '@tanstack/react-router';
import type { PageTarget } from '@zarvo/bill-model/document-types';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Select } from '~/kit/fields/select';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import type { SearchPatch } from '~/kit/report/report-search';
import { ExportButton, PrintButton } from '~/kit/report/tools';
import { BILL_LAYOUTS } from '../print-choices';
import styles from './register-tools.module.css';
import { checkListLayouts, type InvoiceRegisterSearch } from './route';

interface RegisterToolsProps {
  search: InvoiceRegisterSearch;
  patch: SearchPatch<InvoiceRegisterSearch>;
  changed: boolean;
  /**
   * Null leaves out the New button, for types that have no entry screen.
   */
  newEntry: PageTarget | null;
  printBills: () => void;
  /**
   * Prints the list, in both modes. On the plain list its button has no shortcut, because the
   * print key belongs to `printBills` there.
   */
  print: () => void;
  exportReport: () => void;
}

export function RegisterTools(props: RegisterToolsProps) {
  const { search, patch, changed, newEntry, printBills, print, exportReport } = props;
  // `page_size` is the layout of the bills and `list` that of the check list. The buttons don't
  // hand these on, so whoever supplies the callbacks must take them from the same search.
  const { page_size, list } = search;
  return (
    <>
      {newEntry && (
        <Link {...newEntry} className={toolbarButtonClass()} {...shortcutProps('new')}>
          New <KeyHint job="new" />
        </Link>
      )}
      <ExportButton onExport={exportReport} />
      {changed ? (
        <PrintButton onPrint={print} />
      ) : (
        <>
          <Select
            aria-label="Print layout"
            data-enter-skip=""
            className={styles.layout}
            value={page_size}
            options={BILL_LAYOUTS}
            onValueChange={value => void patch({ page_size: value })}
          />
          <button
            type="button"
            className={toolbarButtonClass()}
            onClick={printBills}
            {...shortcutProps('print')}
          >
            Print bills <KeyHint job="print" />
          </button>
          <Select
            aria-label="Check list layout"
            data-enter-skip=""
            className={styles.layout}
            value={list}
            options={checkListLayouts}
            onValueChange={value => void patch({ list: value })}
          />
          <button type="button" className={toolbarButtonClass()} onClick={print}>
            Print list
          </button>
        </>
      )}
    </>
  );
}
