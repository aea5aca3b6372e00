import type { TabsBridge } from '@zarvo/native-contract/bridge';
import { type ComponentProps, useRef } from 'react';
import { BackIcon, ForwardIcon, PlusIcon, ReloadIcon, ReopenIcon } from '~/kit/fields/icons';
import { shortcutProps } from '~/kit/keyboard/key-hint';
import { classNames } from '~/kit/theme/class-names';
import { useTextSize } from '~/runtime/appearance/text-size';
import { useTheme } from '~/runtime/appearance/theme';
import { tabsBridge } from '~/runtime/host/bridges';
import { keyTexts } from '~/runtime/keyboard/key-text';
import { type JobId, jobTable } from '~/runtime/keyboard/shortcut-table';
import { useStrip } from './strip-state';
import styles from './tab-strip.module.css';
import { useWindowBar } from './window-bar';
import { WorkTabs } from './work-tabs';

/** The top band of the desktop window, a page of its own. */
export function TabStrip() {
  const tabs = tabsBridge();
  return tabs && <Strip tabs={tabs} />;
}

function Strip({ tabs }: { tabs: TabsBridge }) {
  // The band follows the colours and the text size that are chosen in a tab.
  useTheme();
  useTextSize();
  const strip = useRef<HTMLDivElement>(null);
  useWindowBar(strip, tabs);
  const { state, isWaiting, frame, actionError, act, dismissError } = useStrip(tabs);
  const { notice, update } = state;
  const active = state.tabs.find(({ id }) => id === state.activeId);
  const error = actionError || active?.error;
  return (
    <div ref={strip} className={styles.strip}>
      <div
        className={classNames(styles.row, isWaiting && styles.waiting)}
        style={{ paddingLeft: frame.insetLeft, paddingRight: frame.insetRight }}
      >
        <JobButton job="navBack" label="Back" disabled={!active} onClick={() => act(tabs.navigate('back'))}>
          <BackIcon />
        </JobButton>
        <JobButton
          job="navForward"
          label="Forward"
          disabled={!active}
          onClick={() => act(tabs.navigate('forward'))}
        >
          <ForwardIcon />
        </JobButton>
        <JobButton job="reloadTab" disabled={!active} onClick={() => act(tabs.navigate('reload'))}>
          <span className={classNames(styles.icon, active?.loading && styles.spinning)}>
            <ReloadIcon />
          </span>
        </JobButton>
        <WorkTabs state={state} tabs={tabs} act={act} />
        <JobButton job="newTab" onClick={() => act(tabs.create())}>
          <PlusIcon />
        </JobButton>
        <JobButton job="reopenTab" onClick={() => act(tabs.reopen())}>
          <ReopenIcon />
          Reopen
        </JobButton>
        {update && (
          <button
            type="button"
            title={`Zarvo ${update.version} has downloaded and installs when Zarvo closes. Restart now to install it.`}
            className={classNames(styles.button, styles.update)}
            onClick={() => act(tabs.installUpdate())}
          >
            Update
          </button>
        )}
      </div>
      {notice && (
        <div
          role={notice.tone === 'busy' ? 'status' : 'alert'}
          className={styles.line}
          data-tone={notice.tone}
        >
          {notice.tone === 'busy' && <span aria-hidden="true" className={styles.pulse} />}
          {notice.text}
        </div>
      )}
      {error && (
        <div role="alert" className={styles.line} data-tone="error">
          {error}
          {active?.error && (
            <button type="button" className={styles.button} onClick={() => act(tabs.navigate('reload'))}>
              Retry
            </button>
          )}
          {actionError && (
            <button type="button" className={styles.button} onClick={dismissError}>
              Dismiss
            </button>
          )}
        </div>
      )}
    </div>
  );
}

interface JobButtonProps extends ComponentProps<'button'> {
  job: JobId;
  label?: string;
}

function JobButton({ job, label = jobTable[job].label, ...rest }: JobButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={`${label} (${keyTexts(job).join(' · ')})`}
      className={styles.button}
      {...shortcutProps(job)}
      {...rest}
    />
  );
}
