import { useLayoutEffect } from 'react';

/** Names the document after the screen; every screen has one. */
export function PageTitle({ title }: { title: string }) {
  useLayoutEffect(() => {
    document.title = `${title} | Zarvo`;
  }, [title]);
  return null;
}
