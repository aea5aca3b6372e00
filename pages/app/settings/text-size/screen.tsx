/*
 * Lets the user pick the text size from radio rows that show the percentage and a line of text at
 * that size. The choice is held by the text size store and applies without saving; the row that
 * suits this screen's width is marked as recommended.
 */
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { recommendedTextSize, setTextSize, TEXT_SIZES, useTextSize } from '~/runtime/appearance/text-size';
import { currentPlatform } from '~/runtime/keyboard/platform';
import { PageTitle } from '~/runtime/page-title';
import { AppearanceChoices } from '../appearance-choices';
import styles from './sample.module.css';

/**
 * The space at the end is needed: the zoom key is joined on directly.
 */
const HELP =
  'The size is saved on this device only and applies to every screen straight away. The Recommended size suits ' +
  'the width of this screen (Huge on a 1920-wide screen; the sizes above Huge are for wider screens such as ' +
  '4K). Up and Down choose a size. ';

export function Screen() {
  const zoomKey = currentPlatform() === 'mac' ? '⌘' : 'Ctrl';
  const recommended = recommendedTextSize(window.screen.width);
  return (
    <>
      <PageTitle title="Text Size" />
      <WorkbenchHeader
        title="Text Size"
        help={`${HELP}${zoomKey} and Plus or Minus still zoom the whole window as well.`}
      />
      <AppearanceChoices
        name="text-size"
        caption="Text size"
        choices={TEXT_SIZES}
        chosen={useTextSize()}
        onChoose={setTextSize}
        sample={id => {
          // React takes the number for the font size as pixels, so 125% gives 14 × 125 / 100 =
          // 17.5px. Pixels also keep the samples unchanged when a choice resizes the root's text.
          const percent = TEXT_SIZES.find(size => size.id === id)?.percent ?? 100;
          return (
            <>
              <span className={styles.percent}>{percent}%</span>
              <span aria-hidden="true" className={styles.sample} style={{ fontSize: (14 * percent) / 100 }}>
                Sale AB/PS/1159 ₹2,26,290.52
              </span>
              {id === recommended && <span className={styles.recommended}>Recommended</span>}
            </>
          );
        }}
      />
    </>
  );
}
