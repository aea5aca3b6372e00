import type { Feature } from 'write-excel-file/universal';

/** Characters that an upright sheet holds in the workbook's usual type. */
const UPRIGHT_WIDTH = 90;

/** Printed, a sheet is as wide as the paper, and takes as many pages as it is long. */
export function pageSetUp(columnWidths: readonly number[]): Feature<Blob> {
  const isWide = columnWidths.reduce((sum, width) => sum + width, 0) > UPRIGHT_WIDTH;
  const orientation = isWide ? 'landscape' : 'portrait';
  return {
    files: {
      transform: {
        'xl/worksheets/sheet{id}.xml': {
          transform: sheet =>
            sheet.replace(/<worksheet[^>]*>/, '$&<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>'),
          transformElementAttributes: (name, attributes) =>
            name === 'pageSetup' ? { ...attributes, orientation, fitToWidth: 1, fitToHeight: 0 } : attributes,
        },
      },
    },
  };
}
