import { useRouter } from '@tanstack/react-router';
import type { NoteDocument } from '@zarvo/native-contract/books/notes/notes';
import { useEffect } from 'react';

declare module '@tanstack/react-router' {
  interface HistoryState {
    /** A new note that another screen has prepared; the entry of notes opens with it. */
    noteDraft?: NoteDocument;
  }
}

/** Forgets a prepared note once the entry has gone on to another one: a reload must not bring it back. */
export function useForgetPrepared(isOver: boolean): void {
  const router = useRouter();
  useEffect(() => {
    if (!isOver || !router.state.location.state.noteDraft) return;
    void router.navigate({
      to: '.',
      search: true,
      state: ({ noteDraft: _, ...others }) => others,
      replace: true,
    });
  }, [router, isOver]);
}
