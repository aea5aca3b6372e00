import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '../menu/dropdown-menu';
import styles from './columns-chooser.module.css';
import { ColumnsIcon } from './grid-icons';

export interface ColumnOption {
  readonly key: string;
  readonly title: string;
}

interface ColumnsChooserProps {
  options: readonly ColumnOption[];
  shown: ReadonlySet<string>;
  onChange: (key: string, shown: boolean) => void;
  /** The look of a tool button with the word "Columns"; without it an icon for the corner of a table. */
  buttonClass?: string | undefined;
}

/** The menu by which optional columns are hidden and shown. */
export function ColumnsChooser({ options, shown, onChange, buttonClass }: ColumnsChooserProps) {
  const corner = buttonClass === undefined;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        data-enter-skip=""
        className={buttonClass ?? styles.corner ?? ''}
        aria-label={corner ? 'Choose columns' : undefined}
        title={corner ? 'Choose columns' : undefined}
      >
        <ColumnsIcon />
        {!corner && 'Columns'}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className={styles.menu}>
        <DropdownMenuLabel>Show columns</DropdownMenuLabel>
        {options.map(({ key, title }) => (
          <DropdownMenuCheckboxItem
            key={key}
            checked={shown.has(key)}
            onCheckedChange={checked => onChange(key, checked)}
          >
            {title}
          </DropdownMenuCheckboxItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
