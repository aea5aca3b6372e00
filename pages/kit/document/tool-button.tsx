/*
 * Renders a header button whose label is followed by a hint of the key for its job, both drawn
 * from the same `job`.
 */
import type { JobId } from '~/runtime/keyboard/shortcut-table';
import type { ButtonLook } from '../fields/button';
import { KeyHint, shortcutProps } from '../keyboard/key-hint';
import { classNames } from '../theme/class-names';
import { toolbarButtonClass } from './toolbar-button';

interface ToolButtonProps {
  job: JobId;
  label: string;
  look?: ButtonLook;
  disabled?: boolean | undefined;
  className?: string | undefined;
  onClick: () => void;
}

/** A button of the heading that also names the key that does its work. */
export function ToolButton({ job, label, look, className, ...button }: ToolButtonProps) {
  // `shortcutProps` is spread last, so its props win over a prop of the same name from the caller,
  // such as `disabled`.
  return (
    <button
      type="button"
      className={classNames(toolbarButtonClass(look), className)}
      {...button}
      {...shortcutProps(job)}
    >
      {label} <KeyHint job={job} />
    </button>
  );
}
