/*
 * Lists the keyboard shortcuts as one table for each group, with a row for each job and a column
 * for each platform. Labels, groups and keys come from the shared shortcut table, so a changed
 * shortcut shows here without an edit. The help text draws its two focus keys from the same
 * source.
 */
import { Fragment } from 'react';
import { Kbd } from '~/kit/keyboard/key-hint';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { keyText, keyTexts } from '~/runtime/keyboard/key-text';
import { currentPlatform, type Platform } from '~/runtime/keyboard/platform';
import { type JobGroup, jobIds, jobTable } from '~/runtime/keyboard/shortcut-table';
import { PageTitle } from '~/runtime/page-title';
import styles from './keyboard.module.css';

const TITLE = 'Keyboard Shortcuts';

/**
 * The order here is the order of the tables on the page. A job whose group is missing from this
 * list appears in no table.
 */
const GROUPS: readonly { group: JobGroup; caption: string }[] = [
  { group: 'everywhere', caption: 'Everywhere' },
  { group: 'tabs', caption: 'Desktop app tabs' },
  { group: 'fields', caption: 'Typing in fields' },
  { group: 'lists', caption: 'Lists and reports' },
  { group: 'actions', caption: 'Actions' },
];

/**
 * Head and body cells both run through this list, which keeps them in line. The note about F-keys
 * spans two columns, so its colSpan has to change along with the number of entries.
 */
const PLATFORMS: readonly { platform: Platform; title: string }[] = [
  { platform: 'windows', title: 'Windows' },
  { platform: 'mac', title: 'Mac' },
];

export function Screen() {
  return (
    <>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} help={<Help />} />
      <div className={styles.groups}>
        {GROUPS.map(({ group, caption }) => (
          <GroupTable key={group} group={group} caption={caption} />
        ))}
      </div>
    </>
  );
}

function Help() {
  return (
    <>
      <p>Every key does the same job on every screen. F1 shows the keys of the screen you are on.</p>
      <p>
        A field reached by the keyboard has its text selected: typing replaces it and the arrow keys move to
        other fields. Typing, a click, or End / Home starts editing; Escape stops editing, and a second Escape
        lets go of the field. Wherever the focus is, {keyText('focusFilters')} goes to the filters and{' '}
        {keyText('focusList')} to the list.
      </p>
    </>
  );
}

/**
 * A job with several keys has them joined by dots, with none before the first: Save on Windows
 * reads F3 · Ctrl+S · Ctrl+Enter. The text is also the React key, so the texts of one job must
 * differ from each other.
 */
function GroupTable({ group, caption }: { group: JobGroup; caption: string }) {
  return (
    <table className={styles.group}>
      <caption>{caption}</caption>
      <thead>
        <tr>
          <th scope="col">Job</th>
          {PLATFORMS.map(({ platform, title }) => (
            <th key={platform} scope="col" data-here={isHere(platform)}>
              {title}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {jobIds
          .filter(job => jobTable[job].group === group)
          .map(job => (
            <tr key={job}>
              <th scope="row">{jobTable[job].label}</th>
              {PLATFORMS.map(({ platform }) => (
                <td key={platform} data-here={isHere(platform)}>
                  {keyTexts(job, platform).map((text, index) => (
                    <Fragment key={text}>
                      {index > 0 && ' · '}
                      <Kbd>{text}</Kbd>
                    </Fragment>
                  ))}
                </td>
              ))}
            </tr>
          ))}
        {group === 'everywhere' && (
          <tr>
            <th scope="row">F-keys on a Mac laptop</th>
            <td colSpan={2}>
              Hold Fn, or turn on “Use F1, F2, etc. keys as standard function keys” in System Settings ›
              Keyboard
            </td>
          </tr>
        )}
      </tbody>
    </table>
  );
}

/** The attribute that marks the column whose keys this computer has. */
function isHere(platform: Platform): '' | undefined {
  // React leaves out an attribute that is undefined. A plain false would be written as the text
  // "false", and the attribute would then stand on both columns.
  return platform === currentPlatform() ? '' : undefined;
}
