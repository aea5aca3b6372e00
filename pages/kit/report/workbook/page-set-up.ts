import type { Feature } from 'write-excel-file/universal';
import type { WorkbookSheet } from './report-sheet';

/** Characters that an upright sheet holds in the workbook's usual type. */
const UPRIGHT_WIDTH = 90;

/** Printed, a sheet is as wide as the paper and takes as many pages as it is long, each with the heading. */
export function pageSetUp(sheet: WorkbookSheet): Feature<Blob> {
  const isWide = sheet.widths.reduce((sum, width) => sum + width, 0) > UPRIGHT_WIDTH;
  const orientation = isWide ? 'landscape' : 'portrait';
  return {
    files: {
      transform: {
        'xl/workbook.xml': {
          transform: workbook => workbook.replace('<definedNames/>', () => printTitles(sheet)),
        },
        'xl/worksheets/sheet{id}.xml': {
          transform: content =>
            content.replace(/<worksheet[^>]*>/, '$&<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>'),
          transformElementAttributes: (name, attributes) =>
            name === 'pageSetup' ? { ...attributes, orientation, fitToWidth: 1, fitToHeight: 0 } : attributes,
        },
      },
    },
  };
}

function printTitles({ name, repeatedRows }: WorkbookSheet): string {
  if (!repeatedRows) return '';
  const quoted = name.replaceAll("'", "''").replaceAll('&', '&amp;').replaceAll('<', '&lt;');
  const rows = `'${quoted}'!$1:$${repeatedRows}`;
  return `<definedNames><definedName name="_xlnm.Print_Titles" localSheetId="0">${rows}</definedName></definedNames>`;
}
