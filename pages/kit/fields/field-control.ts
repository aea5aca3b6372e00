import { createContext, use } from 'react';

/** What a control takes from the `Field` around it. What the control itself is given comes first. */
interface FieldControl {
  readonly id?: string;
  readonly name?: string | undefined;
  readonly className?: string;
  readonly 'aria-invalid'?: true;
  readonly 'aria-describedby'?: string;
}

interface FieldFrame {
  readonly control: FieldControl;
  /** What a popup of the control is named by. */
  readonly label: string;
}

export const FieldFrameContext = createContext<FieldFrame>({ control: {}, label: '' });

export function useFieldControl(): FieldControl {
  return use(FieldFrameContext).control;
}

export function useFieldLabel(): string {
  return use(FieldFrameContext).label;
}

/** What controls call the choices that they take by an id. */
export const choiceNames = new WeakMap<Element, (value: string) => string | null>();

/** What an empty field says that can't stay so. */
export const EMPTY_FIELD = 'Fill in this field.';

/** What is wrong with the fields of a form, each sentence under the name of its field. */
export type FieldErrors = Readonly<Record<string, string>>;

export const FieldErrorsContext = createContext<FieldErrors>({});
