// What the spreadsheet imports have in common: a picked file, and typing into the editor of a row.
import { TIMED, WITH_FRAMES } from './in-page.mjs';

/** @typedef {import('playwright-core').Page} Page */

/**
 * Gives the file to the page's file card, until the table has its rows.
 * @param {Page} page @param {Buffer} file @param {string} table the table's accessible name
 * @returns {Promise<{ total: number, longest: number }>} milliseconds; `longest` is the longest frame
 */
export const pickFile = (page, file, table) =>
  page.evaluate(`(async () => {
    const bytes = Uint8Array.from(atob('${file.toString('base64')}'), (character) => character.charCodeAt(0));
    const picked = new DataTransfer();
    picked.items.add(new File([bytes], 'archivo.xlsx'));
    const input = document.querySelector('input[type=file]');
    const pick = () => {
      input.files = picked.files;
      input.dispatchEvent(new Event('change', { bubbles: true }));
    };
    const hasRows = () => document.querySelector('table[aria-label="${table}"] tbody tr') !== null;
    return (${WITH_FRAMES})(() => (${TIMED})(pick, hasRows));
  })()`);

/** Types a letter into the focused field, until it is painted. @param {Page} page @returns {Promise<number>} */
export const typeLetter = (page) =>
  page.evaluate(`(async () => {
    const started = performance.now();
    document.execCommand('insertText', false, 'a');
    const { port1, port2 } = new MessageChannel();
    const painted = new Promise((resolve) => (port1.onmessage = resolve));
    requestAnimationFrame(() => port2.postMessage(null));
    await painted;
    return performance.now() - started;
  })()`);
