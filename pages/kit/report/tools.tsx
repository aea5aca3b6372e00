import { toolbarButtonClass } from '../document/toolbar-button';
import { KeyHint, shortcutProps } from '../keyboard/key-hint';
import { toast } from '../toast/toast';

interface ExportButtonProps {
  onExport: () => void;
  disabled?: boolean;
}

export function ExportButton({ onExport, disabled }: ExportButtonProps) {
  return (
    <button
      type="button"
      className={toolbarButtonClass()}
      disabled={disabled}
      onClick={onExport}
      {...shortcutProps('export')}
    >
      Export <KeyHint job="export" />
    </button>
  );
}

export function PrintButton({ onPrint }: { onPrint: () => void }) {
  return (
    <button type="button" className={toolbarButtonClass()} onClick={onPrint} {...shortcutProps('print')}>
      Print <KeyHint job="print" />
    </button>
  );
}

/** The page's address holds all choices, so that a link to it is a link to the same view. */
export function CopyLinkButton() {
  const copy = () =>
    navigator.clipboard.writeText(location.href).then(
      () => toast.success('Link copied. It opens this report with the same choices.'),
      () => toast.error('Could not copy the link.'),
    );
  return (
    <button type="button" className={toolbarButtonClass()} onClick={copy}>
      Copy link
    </button>
  );
}
