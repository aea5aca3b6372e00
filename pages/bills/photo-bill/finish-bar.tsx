import { type ReactNode, useRef } from 'react';
import { GOES_ON } from '~/entry/typed-behind';
import { Button } from '~/kit/fields/button';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { KeyLegend } from '~/kit/legend/key-legend';
import { useFootHeight } from '~/kit/screen/foot-height';
import { ReadFailure } from '~/photos/read-failure';
import { ReadingBanner } from '~/photos/reading-banner';
import type { PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import styles from './photo-bill.module.css';
import type { FinishBill } from './use-finish-bill';

const MOST_SHOWN = 4;

interface FinishBarProps {
  bill: PhotoBillState;
  finish: FinishBill;
  totals: ReactNode;
}

/**
 * Stays at the foot of the window and says how the read goes on and what keeps the bill from being saved, with the ways
 * out of it.
 */
export function FinishBar({ bill, finish, totals }: FinishBarProps) {
  const { notDone, problems, isUnseen, isSaving, isHolding, canHold, canSave } = finish;
  const { read, reading, answered } = bill;
  const bar = useRef<HTMLDivElement>(null);
  useFootHeight(bar);
  const more = problems.length - MOST_SHOWN;
  return (
    <div ref={bar} className={styles.bar}>
      {notDone && (
        <ReadFailure id="hold-failure" title="Not done">
          {notDone}
        </ReadFailure>
      )}
      {problems.length > 0 && (
        <ReadFailure id="save-failure" title="The bill was not saved">
          {problems.slice(0, MOST_SHOWN).map(problem => (
            <div key={problem}>{problem}</div>
          ))}
          {more > 0 && <div>…and {more} more.</div>}
          {isUnseen && <div>{GOES_ON}</div>}
        </ReadFailure>
      )}
      <ReadingBanner reading={reading} finding={answered !== null} />
      {read && (
        <>
          {totals}
          <KeyLegend keys={[]} omit={['save', 'hold', 'clear']}>
            <Button
              disabled={!canHold}
              onClick={() => void finish.holdPhotoBill()}
              {...shortcutProps('hold')}
            >
              <KeyHint job="hold" /> {isHolding ? 'Keeping…' : 'Save as draft'}
            </Button>
            <Button
              look="primary"
              disabled={!canSave}
              onClick={() => void finish.savePhotoBill()}
              {...shortcutProps('save')}
            >
              <KeyHint job="save" /> {isSaving ? 'Saving…' : 'Save'}
            </Button>
          </KeyLegend>
        </>
      )}
    </div>
  );
}
