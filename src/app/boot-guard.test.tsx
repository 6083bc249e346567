/*
 * Runs the boot guard's source, imported as text, inside small iframe pages that fail in different
 * ways. `openPage` builds such a page and gives access to the error detail that the guard paints.
 * The tests then check which failures are shown, which are ignored, and how milestones are
 * recorded. Each page has its own window, so a deliberate error in it doesn't reach the test's own
 * page.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import guard from '../../public/arranque-guardian.js?raw';

interface GuardedWindow extends Window {
  __arranque: { guardian: number; hitos: string[] };
  __hitoArranque: (name: string) => void;
}

/** A page as the window gets it: the guard runs while it is parsed, then what `after` holds. */
function openPage(after: string, root = '') {
  // The guard is put before `after`, because it has to be listening when the scripts and links
  // there fail. A `srcdoc` page shares the test's origin, which is what lets `detail` read its
  // document.
  const frame = document.createElement('iframe');
  frame.srcdoc = `<div id="root">${root}</div><script>${guard}</script>${after}`;
  document.body.append(frame);
  onTestFinished(() => frame.remove());
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
  return { frame, loaded, detail: () => frame.contentDocument!.getElementById('bootstrap-error-detalle')?.textContent };
}

// In the first row the tags must come back literally. Had the message been inserted as markup, the
// text content would be "storage blocked" without them.
test.each([
  ['<script>throw new TypeError("<b>storage</b> blocked")</script>', 'TypeError: <b>storage</b> blocked'],
  ['<script type="module" src="http://127.0.0.1:9/app.js"></script>', 'No se pudo cargar http://127.0.0.1:9/app.js'],
  ['<link rel="stylesheet" href="http://127.0.0.1:9/a.css" />', 'No se pudo cargar http://127.0.0.1:9/a.css'],
  ['<script>Promise.reject()</script>', 'error desconocido'],
  ['<script>dispatchEvent(new ErrorEvent("error", { message: "Script error." }))</script>', 'Script error.'],
  ['<script>throw new Error("first")</script><script>throw new Error("second")</script>', 'Error: first'],
])('a start that fails with %s says so', async (after, expected) => {
  const { detail, frame } = openPage(after);
  // Polls, because a script or stylesheet that can't be fetched reports its failure later than an
  // inline script does.
  await vi.waitFor(() => expect(detail()).toBe(expected));
  // One child under the root means one notice, also in the row with two errors, where the first
  // one's text stays.
  expect(frame.contentDocument!.querySelectorAll('#root > *')).toHaveLength(1);
});

test.each([
  ['a broken image', '<img src="http://127.0.0.1:9/a.png" />', ''],
  ['a failure of an interface that already shows', '<script>throw new Error("later")</script>', '<p>Socios</p>'],
])('%s paints nothing', async (_, after, root) => {
  const { detail, loaded } = openPage(after, root);
  // Nothing is expected to appear, so the check waits for the load event, by which time the image
  // or script has failed.
  await loaded;
  expect(detail()).toBeUndefined();
});

test('milestones are kept in order with their time', async () => {
  const { frame, loaded } = openPage('');
  await loaded;
  const page = frame.contentWindow as GuardedWindow;
  page.__hitoArranque('modulo');
  page.__hitoArranque('render');
  // For two milestones the joined text looks like "modulo@12,render@13"; the times vary, so only
  // digits are required.
  expect(page.__arranque.hitos.join()).toMatch(/^modulo@\d+,render@\d+$/);
});
