/*
 * Draws the button that, once confirmed, throws the photo bill away through
 * finish.startPhotoBillOver. The question's detail is put together from the bill's state, so that
 * it names what will be lost, and the button is off while a save or a hold is busy.
 */
import { ConfirmAction } from '~/kit/document/confirm-action';
import { KeyHint } from '~/kit/keyboard/key-hint';
import { pageHeading } from '~/kit/keyboard/page-elements';
import type { PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import type { FinishBill } from './use-finish-bill';

export function StartOver({ bill, finish }: { bill: PhotoBillState; finish: FinishBill }) {
  const what = bill.draft
    ? 'What was read goes, and its draft leaves Drafts.'
    : 'The photos and what was read go.';
  // With no read under way this is falsy, and the filter below keeps it out of the detail.
  const reading = bill.reading && 'The read under way is let go of; it may still be charged.';
  return (
    <ConfirmAction
      job="clear"
      label="Start over"
      question="Start this bill over?"
      detail={[what, reading].filter(Boolean).join(' ')}
      confirmLabel="Start over"
      busyLabel="Clearing…"
      failure="Could not start over. Try again."
      enabled={!finish.isBusy}
      content={
        <>
          <KeyHint job="clear" /> Start over
        </>
      }
      focusWhenDone={pageHeading}
      onConfirm={finish.startPhotoBillOver}
    />
  );
}
