import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import type { PrintRequest } from '~/entry/print-request';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { buttonClass } from '~/kit/fields/button';
import { DownIcon } from '~/kit/fields/icons';
import { Kbd, KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuTrigger,
} from '~/kit/menu/dropdown-menu';
import { classNames } from '~/kit/theme/class-names';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { hostBridge } from '~/runtime/host/bridges';
import { keyText } from '~/runtime/keyboard/key-text';
import styles from './bill-print-button.module.css';
import {
  BILL_COPIES,
  BILL_LAYOUTS,
  HALF_PAGE_PAPERS,
  hasPrinterList,
  loadPrinterChoice,
  nativePrintersQuery,
  useBillPrintChoice,
  useHalfPagePaper,
} from './print-choices';

interface BillPrintButtonProps {
  /** The bill is saved before it is printed. */
  save?: boolean;
  /** The button has the small form for a toolbar; the large one stands at the foot of an entry. */
  action?: boolean;
  disabled?: boolean;
  /** Whether the menu is open: the owner's `printOptions` key opens it too. */
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The owner prints, with `billPrintParams()` and `printView`. */
  onPrint: (request: PrintRequest) => void;
}

const COPIES_TEXTS = {
  1: '1 copy (Original)',
  2: '2 copies (Original, Duplicate)',
  3: '3 copies (and Triplicate)',
};

/** Prints a bill at once; its arrow opens what this computer prints bills with. */
export function BillPrintButton(props: BillPrintButtonProps) {
  const { save = false, action = false, disabled = false, open, onOpenChange, onPrint } = props;
  const label = save ? 'Save & print' : 'Print';
  const look = action ? toolbarButtonClass() : buttonClass('primary');
  return (
    <span className={styles.split}>
      <button
        type="button"
        disabled={disabled}
        className={classNames(look, styles.main)}
        onClick={() => onPrint({ output: 'printer' })}
        {...shortcutProps('print')}
      >
        {!action && <KeyHint job="print" />}
        {label}
        {action && <KeyHint job="print" />}
      </button>
      <DropdownMenu open={open} onOpenChange={onOpenChange}>
        <DropdownMenuTrigger
          aria-label="Print options"
          data-enter-skip=""
          className={classNames(look, styles.arrow)}
          {...shortcutProps('printOptions')}
        >
          <DownIcon />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" side={action ? 'bottom' : 'top'} className={styles.menu}>
          <PrintMenu label={label} save={save} disabled={disabled} onPrint={onPrint} />
        </DropdownMenuContent>
      </DropdownMenu>
    </span>
  );
}

interface PrintMenuProps {
  label: string;
  save: boolean;
  disabled: boolean;
  onPrint: (request: PrintRequest) => void;
}

function PrintMenu({ label, save, disabled, onPrint }: PrintMenuProps) {
  const navigate = useNavigate();
  const touch = useTouchMode();
  const [choice, setChoice] = useBillPrintChoice();
  const [paper, setPaper] = useHalfPagePaper();
  const listsPrinters = hasPrinterList();
  const { data: printers } = useQuery({ ...nativePrintersQuery, enabled: listsPrinters });
  const { ask, name } = loadPrinterChoice();
  const asks = !listsPrinters || ask;
  // Whether a page opens instead: a plain browser makes the file itself, in the dialog in which it asks for the
  // printer.
  const opensPage = hostBridge() === null;
  const printer = name ? (printers?.find(one => one.name === name)?.label ?? name) : 'the default printer';

  return (
    <>
      <DropdownMenuLabel className={styles.printer}>
        {opensPage && 'Your browser prints it or saves it as a PDF'}
        {!opensPage && (asks ? 'Asks which printer' : `Prints on ${printer}`)}
      </DropdownMenuLabel>
      <DropdownMenuSeparator />
      <DropdownMenuLabel id="print-layout">Layout</DropdownMenuLabel>
      <DropdownMenuRadioGroup
        aria-labelledby="print-layout"
        value={choice.layout}
        onValueChange={layout => setChoice({ ...choice, layout })}
      >
        {BILL_LAYOUTS.map(layout => (
          <DropdownMenuRadioItem key={layout.value} value={layout.value}>
            {layout.label}
            {!layout.value && <span className={styles.note}>full page with a GSTIN, else half</span>}
          </DropdownMenuRadioItem>
        ))}
      </DropdownMenuRadioGroup>
      <DropdownMenuLabel id="print-paper">Half page on</DropdownMenuLabel>
      <DropdownMenuRadioGroup
        aria-labelledby="print-paper"
        disabled={choice.layout === 'full'}
        value={paper}
        onValueChange={next => setPaper(next)}
      >
        {HALF_PAGE_PAPERS.map(({ value, label: text }) => (
          <DropdownMenuRadioItem key={value} value={value}>
            {text}
          </DropdownMenuRadioItem>
        ))}
      </DropdownMenuRadioGroup>
      <DropdownMenuLabel id="print-copies">Copies</DropdownMenuLabel>
      <DropdownMenuRadioGroup
        aria-labelledby="print-copies"
        value={choice.copies}
        onValueChange={copies => setChoice({ ...choice, copies })}
      >
        {BILL_COPIES.map(copies => (
          <DropdownMenuRadioItem key={copies} value={copies}>
            {COPIES_TEXTS[copies]}
          </DropdownMenuRadioItem>
        ))}
      </DropdownMenuRadioGroup>
      <DropdownMenuSeparator />
      <DropdownMenuItem disabled={disabled} onClick={() => onPrint({ output: 'printer' })}>
        {opensPage && !save ? 'Open for printing' : label}
        {!touch && (
          <DropdownMenuShortcut>
            <Kbd>{keyText('print')}</Kbd>
          </DropdownMenuShortcut>
        )}
      </DropdownMenuItem>
      {!asks && (
        <DropdownMenuItem disabled={disabled} onClick={() => onPrint({ output: 'printer', ask: true })}>
          {label} on another printer…
        </DropdownMenuItem>
      )}
      {!opensPage && (
        <DropdownMenuItem disabled={disabled} onClick={() => onPrint({ output: 'pdf' })}>
          {save ? 'Save & download PDF' : 'Download PDF'}
        </DropdownMenuItem>
      )}
      {listsPrinters && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem onClick={() => void navigate({ to: '/settings/print' })}>
            Choose this computer's printer
            <DropdownMenuShortcut>8 W</DropdownMenuShortcut>
          </DropdownMenuItem>
        </>
      )}
    </>
  );
}
