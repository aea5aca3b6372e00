import { createContext, use } from 'react';

/** What a control takes from the `Field` around it. Attributes that the control itself is given come first. */
interface FieldControl {
  readonly id?: string;
  readonly name?: string | undefined;
  readonly className?: string;
  readonly 'aria-invalid'?: true;
  readonly 'aria-describedby'?: string;
}

interface FieldFrame {
  readonly control: FieldControl;
  /** The name of the control's popup. */
  readonly label: string;
}

export const FieldFrameContext = createContext<FieldFrame>({ control: {}, label: '' });

export function useFieldControl(): FieldControl {
  return use(FieldFrameContext).control;
}

export function useFieldLabel(): string {
  return use(FieldFrameContext).label;
}

/** For controls whose value is an id: finds the name of the choice with that id. */
export const choiceNames = new WeakMap<Element, (value: string) => string | null>();

/** What a field says that must not stay empty. */
export const EMPTY_FIELD = 'Fill in this field.';

/** What is wrong with the fields of a form, each sentence under the name of its field. */
export type FieldErrors = Readonly<Record<string, string>>;

export const FieldErrorsContext = createContext<FieldErrors>({});
