import { Link } from '@tanstack/react-router';
import type { PageTarget } from '@zarvo/bill-model/document-types';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Select } from '~/kit/fields/select';
import { ColumnsChooser } from '~/kit/grid/columns-chooser';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import type { SearchPatch } from '~/kit/report/report-search';
import { CopyLinkButton, ExportButton, PrintButton } from '~/kit/report/tools';
import { BILL_LAYOUTS } from '../print-choices';
import type { RegisterSummary } from './model';
import styles from './register-tools.module.css';
import {
  checkListLayouts,
  type InvoiceRegisterSearch,
  invoiceOnRequestColumns,
  invoiceOptionalColumns,
} from './route';

interface RegisterToolsProps {
  search: InvoiceRegisterSearch;
  patch: SearchPatch<InvoiceRegisterSearch>;
  summary: Pick<RegisterSummary, 'filled'>;
  isShown: (column: string) => boolean;
  changed: boolean;
  newEntry: PageTarget | null;
  exportReport: () => void;
  printBills: () => void;
  printList: () => void;
}

export function RegisterTools(props: RegisterToolsProps) {
  const { search, patch, summary, isShown, changed, newEntry, exportReport, printBills, printList } = props;
  const { hide, show, page_size, list } = search;
  const chooser = invoiceOptionalColumns.filter(({ key }) => summary.filled.has(key));
  const showColumn = (key: string, shown: boolean) => {
    const onRequest = invoiceOnRequestColumns.includes(key);
    const others = (onRequest ? show : hide).filter(other => other !== key);
    const keys = shown === onRequest ? [...others, key] : others;
    void patch(onRequest ? { show: keys } : { hide: keys });
  };
  return (
    <>
      {chooser.length > 0 && (
        <ColumnsChooser
          options={chooser}
          shown={new Set(chooser.map(({ key }) => key).filter(isShown))}
          onChange={showColumn}
          buttonClass={toolbarButtonClass()}
        />
      )}
      <CopyLinkButton />
      {newEntry && (
        <Link {...newEntry} className={toolbarButtonClass()} {...shortcutProps('new')}>
          New <KeyHint job="new" />
        </Link>
      )}
      <ExportButton onExport={exportReport} />
      {changed ? (
        <PrintButton onPrint={printList} />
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
          <button type="button" className={toolbarButtonClass()} onClick={printList}>
            Print list
          </button>
        </>
      )}
    </>
  );
}
