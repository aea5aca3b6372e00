import type { JobId } from '~/runtime/keyboard/shortcut-table';
import { KeyHint, shortcutProps } from '../keyboard/key-hint';
import { toolbarButtonClass } from './toolbar-button';

interface ToolButtonProps {
  job: JobId;
  label: string;
  disabled?: boolean;
  onClick: () => void;
}

/** A button of the heading that says by which key it goes as well. */
export function ToolButton({ job, label, ...button }: ToolButtonProps) {
  return (
    <button type="button" className={toolbarButtonClass()} {...button} {...shortcutProps(job)}>
      {label} <KeyHint job={job} />
    </button>
  );
}
