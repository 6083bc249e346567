/** Turns sheets into the bytes of an .xlsx file. Runs in the worker. */
import { utils, write } from '@e965/xlsx';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import type { DropDown, SheetToWrite } from './workbook-types';

/**
 * Writes numeric references, so "&" becomes "&#38;". One pass over the text keeps the ampersands
 * of the references themselves from being escaped again. The double quote is included because the
 * results also stand inside attributes.
 */
const escapeXml = (text: string) => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

function dropDownsXml(dropDowns: readonly DropDown[]): string {
  const entries = dropDowns.map(
    ({ cells, source, errorTitle, errorText }) =>
      `<dataValidation type="list" allowBlank="1" showErrorMessage="1" errorTitle="${escapeXml(errorTitle)}" ` +
      `error="${escapeXml(errorText)}" sqref="${escapeXml(cells)}"><formula1>${escapeXml(source)}</formula1></dataValidation>`,
  );
  return `<dataValidations count="${entries.length}">${entries.join('')}</dataValidations>`;
}

/** The library writes no data validation, so it is added to the finished sheets. */
function withDropDowns(xlsx: Uint8Array, sheets: readonly SheetToWrite[]): Uint8Array<ArrayBuffer> {
  // An .xlsx file is a zip archive: the keys are paths and the values the bytes of each part.
  const parts = unzipSync(xlsx);
  for (const [index, { dropDowns }] of sheets.entries()) {
    if (!dropDowns?.length) continue;
    // Sheet parts are numbered from 1 in the order of appending, so the sheet at index 0 is
    // sheet1.xml. This holds only while `sheets` keeps the order in which `buildWorkbook` appended
    // them.
    const name = `xl/worksheets/sheet${index + 1}.xml`;
    // The validations must follow the sheet data, which is a self-closing element when the sheet
    // has no rows. The replacement is a function because a source such as "$A$1:$A$9" may contain
    // dollar signs, which a replacement string would interpret.
    const xml = strFromU8(parts[name]!).replace(/<\/sheetData>|<sheetData\/>/, (end) => end + dropDownsXml(dropDowns));
    parts[name] = strToU8(xml) as Uint8Array<ArrayBuffer>;
  }
  return zipSync(parts) as Uint8Array<ArrayBuffer>;
}

export function buildWorkbook(sheets: readonly SheetToWrite[]): Uint8Array<ArrayBuffer> {
  const book = utils.book_new();
  for (const [index, { name, rows, widths, hidden }] of sheets.entries()) {
    // A cell given as an object is written as a string with the text format "@", so a code such as
    // "00123" keeps its zeros. Plain values get their type from the library.
    const cells = rows.map((row) =>
      row.map((cell) => (cell && typeof cell === 'object' ? { t: 's', v: cell.text, z: '@' } : cell)),
    );
    const sheet = utils.aoa_to_sheet(cells, { dense: true });
    sheet['!cols'] = widths?.map((wch) => ({ wch }));
    utils.book_append_sheet(book, sheet, name);
    // Visibility 1 hides the sheet but lets the user show it again from the spreadsheet program's
    // menu.
    if (hidden) utils.book_set_sheet_visibility(book, index, 1);
  }
  return withDropDowns(new Uint8Array(write(book, { type: 'array', bookType: 'xlsx', bookSST: true })), sheets);
}
