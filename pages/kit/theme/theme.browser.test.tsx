/*
 * Measures the colours of each theme as the browser resolves them, not as the style sheet writes
 * them. A role is set as the text colour of a test element, read back as numbers, and turned into
 * a luminance and then a contrast ratio. One test holds these ratios against minimums, the other
 * compares a few colours between themes.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { THEMES } from '~/runtime/appearance/theme';
import './tokens.css';

/**
 * Each text colour is listed with the grounds it is measured on; a pair that isn't here isn't
 * tested.
 */
const GROUNDS_BY_TEXT = {
  '--foreground': ['--background', '--card', '--muted'],
  '--muted-foreground': ['--background', '--card', '--muted', '--popover', '--accent'],
  '--value': ['--background', '--card', '--muted', '--popover', '--accent'],
  '--primary': ['--background', '--card', '--popover'],
  '--destructive': ['--background', '--card', '--muted', '--popover'],
  '--accent-foreground': ['--accent'],
  '--primary-foreground': ['--primary'],
  '--destructive-foreground': ['--destructive'],
  '--popover-foreground': ['--popover'],
  '--band-foreground': ['--band'],
};

/** What shows where a field is and which one has the focus. */
const GROUNDS_BY_MARK = {
  '--input': ['--background', '--card', '--popover'],
  '--ring': ['--background', '--card', '--muted', '--popover', '--accent'],
};

const themes = THEMES.map(({ id }) => id).filter(id => id !== 'auto');

test.each(themes)('everything in the theme "%s" can be read, on a page of any theme', async theme => {
  const screen = await render(<p data-theme={theme}>₹2,26,290.52</p>);
  const element = screen.getByText('₹2,26,290.52').element();
  // Answers the failing pairs by name, so that a failed test says which colours to change.
  const weak = (grounds: Record<string, string[]>, least: number) =>
    Object.entries(grounds).flatMap(([role, others]) =>
      others
        .filter(ground => contrast(colourOf(element, role), colourOf(element, ground)) < least)
        .map(ground => `${role} on ${ground}`),
    );
  // These are the WCAG minimums for normal text, 7 for enhanced contrast and 4.5 otherwise; marks
  // that aren't text need 3.
  expect(weak(GROUNDS_BY_TEXT, theme === 'high-contrast' ? 7 : 4.5)).toEqual([]);
  expect(weak(GROUNDS_BY_MARK, 3)).toEqual([]);
});

test('no theme falls back to the colours of another', async () => {
  const screen = await render(themes.map(theme => <p key={theme} data-theme={theme} title={theme} />));
  const looks = themes.map(theme => {
    const element = screen.getByTitle(theme, { exact: true }).element();
    return ['--background', '--primary', '--value'].map(role => colourOf(element, role)).join();
  });
  // Two themes that agree in all three colours would collapse into one entry of the set.
  expect(new Set(looks).size).toBe(themes.length);
});

/**
 * Setting the role as a colour makes the browser resolve the variable to numbers. Each call
 * overwrites the last one, so the colour must be read straight away.
 */
function colourOf(element: Element, role: string): number[] {
  if (element instanceof HTMLElement) element.style.color = `var(${role})`;
  return (
    getComputedStyle(element)
      .color.match(/[\d.]+/g)
      ?.map(Number) ?? []
  );
}

function contrast(one: number[], other: number[]): number {
  // The darker one goes below the line, so the order of arguments doesn't matter: black and white
  // give 1.05 / 0.05 = 21 either way.
  const [dark = 0, light = 0] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

/**
 * Undoes the sRGB curve before weighting, since the channels aren't linear in light. The weights
 * add up to 1, so white gives 1 and black 0.
 */
function luminance(colour: number[]): number {
  const [red = 0, green = 0, blue = 0] = colour.map(part => {
    const share = part / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
