/*
 * Joins the grid to the hint below it through the key of the active line, which the grid reports
 * and the hint's line is found by.
 */
import { useState } from 'react';
import { focusBillCell } from '~/entry/grid-cells';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { NoteGrid } from './note-grid';
import { NoteLineHint } from './note-line-hint';
import type { NoteEntryState } from './use-note';

/** The grid of lines, and what is known of the line under the focus. */
export function NoteLines({ entry }: { entry: NoteEntryState }) {
  const { note, lines, header, saving } = entry;
  // Empty until a line gets the focus. A key that matches no line gives the hint no line, and it
  // shows its advice.
  const [activeKey, setActiveKey] = useState('');
  useScreenKeys({
    new: {
      // The last line is the blank one.
      run: () => focusBillCell(lines.at(-1)?.key ?? '', 'name'),
      label: 'Blank line',
      enabled: !saving.submitting,
      when: focusWhen.offBlankLine,
    },
  });
  return (
    <>
      <NoteGrid entry={entry} onActiveLine={setActiveKey} />
      <NoteLineHint
        line={lines.find(({ key }) => key === activeKey)?.item}
        type={note.invoice_type}
        isIgst={note.is_igst}
        accountNames={header.accountNames}
      />
    </>
  );
}
