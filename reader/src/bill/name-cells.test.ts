import { expect, test } from 'vitest';
import { lineText } from '../page/text-lines';
import { nameCells } from './name-cells';

const HEIGHT = 10;

test('a pack under its name belongs to it, though the next name stands nearer', () => {
  const names = ['UREA', 'DAP', 'POTASH', 'ZINC', 'BORON', 'SULPHUR', 'GYPSUM', 'LIME'];
  const tops = names.map((_, row) => 22.8 * row);
  const words = names.flatMap((text, row) =>
    [text, '5 KG'].map((part, place) => ({
      ...{ text: part, characters: [], certainty: 1, left: 0, right: 50 },
      ...{ y: (tops[row] ?? 0) + 12.2 * place, height: HEIGHT },
    })),
  );
  expect(nameCells(words, tops).map(lines => lines.map(lineText))).toEqual(names.map(name => [name, '5 KG']));
});
