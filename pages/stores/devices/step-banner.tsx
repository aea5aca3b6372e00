import { useState } from 'react';
import { Button } from '~/kit/fields/button';
import { Checkbox } from '~/kit/fields/checkbox';
import { useActionState } from '../action-state';
import { finalBackupProgress } from '../main-device';
import { acceptMoveNow, enrollExistingData, resumeTransferAction } from '../main-device-actions';
import { type DecisionInput, type SetupStep, setupStep } from '../open-decision';
import type { AfterOpen } from '../open-year';
import type { StoreDirectory } from '../store-directory';
import styles from './devices.module.css';

interface StepBannerProps {
  account: StoreDirectory;
  input: DecisionInput;
  onOpened: AfterOpen;
}

/** The step that a company needs before its books can be worked on here. */
export function StepBanner(props: StepBannerProps) {
  const step = setupStep(props.input);
  const { done, total } = finalBackupProgress(props.input.store);
  if (!step || (step.id === 'finish-move' && total > 0 && done >= total)) return null;
  const Step = STEPS[step.id];
  return <Step {...props} ready={step.ready} />;
}

type StepProps = StepBannerProps & Pick<SetupStep, 'ready'>;

const STEPS = { enroll: EnrollStep, 'finish-move': FinishMoveStep, 'accept-move': AcceptMoveStep };

function EnrollStep({ account, input, ready }: StepProps) {
  const [ticked, setTicked] = useState(false);
  const { busy } = useActionState();
  if (!ready) {
    return (
      <p className={styles.banner}>Every year needs a verified backup from the older Zarvo app first.</p>
    );
  }
  return (
    <div className={styles.banner}>
      <span>Close the older Zarvo apps first.</span>
      <Checkbox label="These backups have my latest records" checked={ticked} onCheckedChange={setTicked} />
      <Button
        size="small"
        disabled={!ticked || busy !== ''}
        onClick={() => void enrollExistingData(account, input.store)}
      >
        Use these backups
      </Button>
    </div>
  );
}

function FinishMoveStep({ account, input }: StepProps) {
  const { busy } = useActionState();
  return (
    <div className={styles.banner}>
      <span>The main device is moving to another device.</span>
      <Button
        size="small"
        disabled={busy !== ''}
        onClick={() => void resumeTransferAction(account, input.store)}
      >
        Finish moving
      </Button>
    </div>
  );
}

function AcceptMoveStep({ account, input, onOpened, ready }: StepProps) {
  const { busy, error, moveError } = useActionState();
  if (!ready || busy) return null;
  const failed = Boolean(error || moveError);
  return (
    <div className={styles.banner}>
      {failed && <span>This device did not become the main device.</span>}
      <Button size="small" onClick={() => void acceptMoveNow(account, input, onOpened)}>
        {failed ? 'Try again' : 'Become main device'}
      </Button>
    </div>
  );
}
