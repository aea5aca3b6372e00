/*
 * Lets the user pick the colours of the application from radio rows, each with a sample strip
 * beside its label. The theme store holds the only state: useTheme supplies the chosen id and
 * setTheme takes the new one directly, so there is no save step.
 */
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import {
  darkSystem,
  resolveTheme,
  setTheme,
  THEMES,
  type ThemeId,
  useTheme,
} from '~/runtime/appearance/theme';
import { PageTitle } from '~/runtime/page-title';
import { AppearanceChoices } from '../appearance-choices';
import styles from './preview.module.css';

const HELP =
  'The colours are saved on this device only and apply to every screen and window straight away. Match the ' +
  'system uses Ledger paper while the computer is in light mode and Deep blue while it is in dark mode. Up and ' +
  'Down choose a theme. Prints are not affected.';

export function Screen() {
  return (
    <>
      <PageTitle title="Colours" />
      <WorkbenchHeader title="Colours" help={HELP} />
      <AppearanceChoices
        name="theme"
        caption="Colours"
        choices={THEMES}
        chosen={useTheme()}
        onChoose={setTheme}
        sample={id => <Preview theme={id} />}
      />
    </>
  );
}

/** A strip of a bill in the colours of its own theme. */
function Preview({ theme }: { theme: ThemeId }) {
  // The id is resolved against the computer's dark mode first, so a row that follows the system
  // still gets one concrete theme. Hiding the strip keeps its figures out of the radio's
  // accessible name.
  return (
    <span
      aria-hidden="true"
      data-theme={resolveTheme(theme, darkSystem().matches)}
      className={styles.preview}
    >
      <span className={styles.tag}>Sale</span>
      <span className={styles.number}>AB/PS/1159</span>
      <span className={styles.amount}>₹2,26,290.52</span>
      <span className={styles.key}>F3</span>
    </span>
  );
}
