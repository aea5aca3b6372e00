/*
 * Builds the row of key hints under the lists from the current step and from whether there is a
 * find text. Clicks run the callbacks of the dialog, so this row holds no state or rules of its
 * own.
 */
import { Kbd } from '~/kit/keyboard/key-hint';
import { keyText } from '~/runtime/keyboard/key-text';
import styles from './company-year-dialog.module.css';

interface PickerHintsProps {
  step: 'companies' | 'years';
  finding: boolean;
  detailsLabel: string;
  toYears: () => void;
  toCompanies: () => void;
  choose: () => void;
  showDetails: () => void;
  goBack: () => void;
}

interface Hint {
  keys: string;
  label: string;
  /**
   * Left out where a click has nothing to do, as for the arrows; the hint is then plain text.
   */
  run?: () => void;
}

/** What the keys of the dialog do now; a click does the same. */
export function PickerHints(props: PickerHintsProps) {
  const { step, finding, detailsLabel } = props;
  const ofStep: Hint[] =
    step === 'companies'
      ? [
          { keys: keyText('open'), label: 'Years', run: props.toYears },
          { keys: 'A–Z', label: 'Find' },
        ]
      : [
          { keys: keyText('open'), label: 'Open', run: props.choose },
          { keys: '←', label: 'Companies', run: props.toCompanies },
        ];
  // Has to follow the order in stepBack: in the years it says “Back” even while there is a find
  // text.
  const back = step === 'years' ? 'Back' : finding ? 'Clear Find' : 'Close';
  const hints: Hint[] = [
    { keys: '↑↓', label: 'Move' },
    ...ofStep,
    { keys: keyText('details'), label: detailsLabel, run: props.showDetails },
    { keys: keyText('back'), label: back, run: props.goBack },
  ];
  return (
    <div role="toolbar" aria-label="Keyboard shortcuts" className={styles.hints}>
      {hints.map(({ keys, label, run }) => {
        const content = (
          <>
            <Kbd>{keys}</Kbd> {label}
          </>
        );
        if (!run) return <span key={label}>{content}</span>;
        // Stays out of the tab order and cancels the press, so the focus remains in the list or
        // field and its keys go on working; the click still arrives.
        return (
          <button
            key={label}
            type="button"
            tabIndex={-1}
            onPointerDown={event => event.preventDefault()}
            onMouseDown={event => event.preventDefault()}
            onClick={run}
          >
            {content}
          </button>
        );
      })}
    </div>
  );
}
