import type { ReactNode } from 'react';

/** A line on paper whose last words stand out, such as the category's name. */
export function boldEnding(text: string, ending: string): ReactNode {
  return (
    <>
      {text}
      <b>{ending}</b>
    </>
  );
}
