import axe from 'axe-core';

/** What a screen reader, or an eye that needs contrast, would miss on the page; each with its elements. */
export async function accessibilityFaults(region = 'body'): Promise<string[]> {
  await settled();
  const { violations } = await axe.run(
    { include: [region], exclude: ['[data-base-ui-focus-guard]'] },
    {
      // These judge whole documents, which a test's page isn't.
      rules: {
        region: { enabled: false },
        'page-has-heading-one': { enabled: false },
        'landmark-one-main': { enabled: false },
      },
    },
  );
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${id}: ${html.slice(0, 160)} ${failureSummary ?? ''}`),
  );
}

/** What still fades in has less contrast than it will have. */
async function settled(): Promise<void> {
  const passing = document
    .getAnimations()
    .filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity);
  await Promise.allSettled(passing.map(({ finished }) => finished));
}
