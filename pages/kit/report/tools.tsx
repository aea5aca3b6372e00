/*
 * Draws the buttons that take a report out to a file, to paper or into a link. Export and print
 * leave the work to their callbacks, while the link button waits for the address to settle and
 * then copies it.
 */
import { tabsBridge } from '~/runtime/host/bridges';
import { keyText } from '~/runtime/keyboard/key-text';
import { shareMarks } from '~/runtime/search/marks';
import { ToolButton } from '../document/tool-button';
import { toolbarButtonClass } from '../document/toolbar-button';
import { toast } from '../toast/toast';
import { useShownScreen } from './shown-answer';

interface ExportButtonProps {
  onExport: () => void;
  disabled?: boolean;
}

export function ExportButton({ onExport, disabled }: ExportButtonProps) {
  return <ToolButton job="export" label="Export" disabled={disabled} onClick={onExport} />;
}

export function PrintButton({ onPrint, disabled }: { onPrint: () => void; disabled?: boolean }) {
  return <ToolButton job="print" label="Print" disabled={disabled} onClick={onPrint} />;
}

/**
 * Copies the page's address. It holds all choices, so that the link leads to the same view: of a "report", as a rule.
 */
export function CopyLinkButton({ to }: { to: string }) {
  const { addressShown } = useShownScreen();
  const copy = async () => {
    // This rejects once the screen is left, so nothing is copied and no toast appears. The address
    // is read only after the wait, so that it holds a choice that was still being typed.
    await addressShown();
    const where = shareMarks(location.href) ? ' Its marks stand on this computer only.' : '';
    const way = tabsBridge() ? `, pasted into “Go to” (${keyText('goTo')})` : '';
    // Both outcomes of the write are told here, since the click handler silently drops other
    // rejections.
    await navigator.clipboard.writeText(location.href).then(
      () => toast.success(`Link copied. It opens this ${to} with the same choices${way}.${where}`),
      () => toast.error('Could not copy the link.'),
    );
  };
  return (
    <button type="button" className={toolbarButtonClass()} onClick={() => void copy().catch(() => undefined)}>
      Copy link
    </button>
  );
}
