import { memo, type ReactNode } from 'react';

/** `memo` as it is for components with a type parameter. */
export const memoComponent: <Props extends object>(
  component: (props: Props) => ReactNode,
) => (props: Props) => ReactNode = memo;
