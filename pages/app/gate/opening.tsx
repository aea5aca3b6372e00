import { Progress } from '~/kit/progress/progress';

/** What a page shows until it has anything of its own; the page's document begins with the same. */
export function Opening() {
  return (
    <div className="opening" role="status">
      <h1>Opening Zarvo</h1>
      <Progress value={null} label="Opening Zarvo" />
    </div>
  );
}
