import type { AnyRouter } from '@tanstack/react-router';
import { Fragment, type MouseEvent } from 'react';
import { toast } from '~/kit/toast/toast';

interface SavedNames {
  /** What the documents are called: "Sale bill", or "2 receipts". */
  word: string;
  documents: readonly { href: string; number: string }[];
  /** What stands for the numbers between two that are named, where there are too many. */
  between?: string;
  /** Whose documents these are and what they come to. */
  detail: string;
}

interface SavedEntries {
  told: string;
  state: string;
  /** What else the user should know of the documents. */
  warning?: string;
  read: () => Promise<SavedNames | null>;
}

/**
 * Says at once that documents are saved, and a moment later which they are, with links to them. Nothing is named
 * where `read` finds none.
 */
export async function showSavedToast(
  { told, state, warning = '', read }: SavedEntries,
  router: AnyRouter,
): Promise<void> {
  const id = toast.success(`${told} ${state}`, { host: 'saving', detail: warning });
  const names = await read();
  if (!names) return;
  const { word, documents, between = ', ', detail } = names;
  const open = (event: MouseEvent<HTMLAnchorElement>) => {
    event.preventDefault();
    toast.close(id);
    void router.navigate({ href: event.currentTarget.pathname });
  };
  toast.success(
    <>
      {word}{' '}
      {documents.map(({ href, number }, index) => (
        <Fragment key={href}>
          {index > 0 && between}
          <a href={href} onClick={open}>
            {number}
          </a>
        </Fragment>
      ))}{' '}
      {state}
    </>,
    { id, host: 'saving', detail: [detail, warning].filter(Boolean).join(' · ') },
  );
}
