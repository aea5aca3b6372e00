import './progress.css';

interface ProgressProps {
  /** How much is done, from 0 to 100; null while nobody knows how long it takes. */
  value: number | null;
  label: string;
}

export function Progress({ value, label }: ProgressProps) {
  return (
    <div
      className="progress"
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={value ?? undefined}
    >
      <div style={value === null ? undefined : { width: `${value}%`, animation: 'none' }} />
    </div>
  );
}
