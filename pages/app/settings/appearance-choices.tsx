import { type ReactNode, useEffect, useRef } from 'react';
import unseen from '~/kit/theme/unseen.module.css';
import styles from './appearance-choices.module.css';

interface AppearanceChoicesProps<Id extends string> {
  /** The name of the radio group. */
  name: string;
  caption: string;
  choices: readonly { readonly id: Id; readonly label: string }[];
  chosen: Id;
  onChoose: (id: Id) => void;
  /** Shows beside the label how the choice looks. */
  sample: (id: Id) => ReactNode;
}

/** One row for each look of the application. Going through them with Up and Down tries them out at once. */
export function AppearanceChoices<Id extends string>(props: AppearanceChoicesProps<Id>) {
  const { name, caption, choices, chosen, onChoose, sample } = props;
  const fieldset = useRef<HTMLFieldSetElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a larger text pushes the choice made away from under the keys.
  useEffect(() => {
    const show = () =>
      fieldset.current?.querySelector('label:has(:checked)')?.scrollIntoView({ block: 'nearest' });
    // A frame later the header has told its new height, and with it the room that is left.
    const frame = requestAnimationFrame(show);
    return () => cancelAnimationFrame(frame);
  }, [chosen]);
  return (
    <fieldset ref={fieldset} className={styles.choices}>
      <legend className={unseen.unseen}>{caption}</legend>
      {choices.map(({ id, label }) => (
        <label key={id} className={styles.choice}>
          <input
            type="radio"
            name={name}
            value={id}
            checked={id === chosen}
            data-autofocus={id === chosen ? '' : undefined}
            onChange={() => onChoose(id)}
          />
          <span className={styles.label}>{label}</span>
          {sample(id)}
        </label>
      ))}
    </fieldset>
  );
}
