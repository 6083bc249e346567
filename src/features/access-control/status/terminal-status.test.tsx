/*
 * Runs the sidebar indicator and the help dialog in a browser against a fake bridge, from the
 * first snapshot to pushes, re-checks and restarts. Data comes in through the bridge, lands in the
 * shared store and is checked on screen by its visible text or accessible name. Each test sets the
 * answers of the bridge before it renders or clicks, since the calls go out right then.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { renderScreen } from '@/common/testing/render-screen';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { TerminalPresence, TerminalStatusPush } from '@main/bridge/types/terminal-status.types';
import { TerminalStatusIndicator } from '../public/terminal-status-indicator';
import { useTerminalStatusBridge } from '../public/use-terminal-status-bridge';
import { TerminalHelpDialog } from './terminal-help-dialog';
import { useTerminalStatusStore } from './terminal-status-store';
import { presenceOf } from './testing/presences';

const accessControl = { getTerminalStatus: vi.fn(), refreshTerminalStatus: vi.fn(), restartTerminalLink: vi.fn() };
let bridge: ReturnType<typeof installFakeBridge>;
/**
 * Accepts a partial payload, so a push without a presence can be sent as well.
 */
const push = (payload: Partial<TerminalStatusPush>) =>
  bridge.push('access-control:terminal-status', payload as TerminalStatusPush);

const ONLINE = presenceOf();
const ABSENT = presenceOf({ state: 'ABSENT', dedicatedNicAlias: 'Ethernet 2' });
const OTHER = presenceOf({ deviceId: 't0', deviceName: 'Acceso' });
const RECOVERED = /El terminal volvió a funcionar/;

// The store lives in the module and outlasts a test, so it is emptied here, as are the mocks with
// their calls and answers. `console.error` is muted because failed calls are expected in some
// tests.
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  for (const method of Object.values(accessControl)) method.mockReset();
  useTerminalStatusStore.getState().setSnapshot([]);
  bridge = installFakeBridge({ accessControl });
});

function Frame() {
  useTerminalStatusBridge();
  return <TerminalStatusIndicator />;
}

/**
 * `exact` matters: the names of the button and its tooltip start with the same words.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * The answer is set before rendering because the snapshot is requested as the frame appears. The
 * pattern finds the indicator by a label with the word «terminal», so this helper doesn't suit one
 * that reads «Conexión inestable».
 */
async function openHelp(...terminals: TerminalPresence[]) {
  accessControl.getTerminalStatus.mockResolvedValue(okResult(terminals));
  await renderScreen(<Frame />);
  await page.getByRole('button', { name: /terminal/i }).click();
}

test('the indicator follows the pushes, also when the first snapshot failed, and leaves with the last terminal', async () => {
  // With the snapshot rejected, whatever shows up later can only come from the pushes.
  accessControl.getTerminalStatus.mockRejectedValue(new Error('no answer'));
  const screen = await renderScreen(<Frame />);
  const other = presenceOf({ deviceId: 't2', flapping: true });

  // A push with no presence must be passed over without breaking those that follow.
  push({});
  push({ presence: ABSENT });
  push({ presence: other });
  await button('2 terminales con problemas').hover();
  await expect.element(page.getByText('2 terminales con problemas — clic para ver cómo solucionarlo')).toBeVisible();
  // With one terminal left the label goes from the count back to that terminal's own problem.
  push({ presence: ABSENT, removed: true });
  await expect.element(button('Conexión inestable')).toBeVisible();
  push({ presence: other, removed: true });
  await expect.element(screen.getByRole('button')).not.toBeInTheDocument();

  await screen.unmount();
  // Unmounting must end the subscription, or a later push would still reach a listener whose
  // screen is gone.
  expect(bridge.isListening('access-control:terminal-status')).toBe(false);
});

test('a re-check runs once, shows the recovery, and the next opening has forgotten it', async () => {
  await openHelp(OTHER, ABSENT);
  // The text belongs to the steps for a dedicated card, so the help chose the absent terminal over
  // the healthy one listed before it.
  await expect.element(page.getByRole('list', { name: 'Qué hacer' })).toHaveTextContent('Windows te pedirá permiso');

  // A refusal that arrives as an answer and not as a rejection. The store keeps what it had, so
  // the terminal still reads «Sin servicio», and the button can be used again.
  accessControl.refreshTerminalStatus.mockResolvedValueOnce(errorResult('PREVIEW_WRITE_BLOCKED', 'Solo lectura'));
  await button('Revisar ahora').click();
  await expect.element(button('Revisar ahora')).toBeEnabled();
  await expect.element(page.getByText('Sin servicio')).toBeVisible();

  // The answer is held back until `endPass` is called, which leaves time to look at the buttons
  // while the check is running.
  let endPass!: (answer: unknown) => void;
  // `mockReset` also forgets the call made above, so the count further down covers the double
  // click alone.
  accessControl.refreshTerminalStatus.mockReset().mockReturnValue(new Promise((resolve) => (endPass = resolve)));
  await button('Revisar ahora').dblClick();
  await expect.element(button('Revisando…')).toBeDisabled();
  await expect.element(button('Reiniciar la conexión')).toBeDisabled();
  endPass(okResult([OTHER, ONLINE]));
  await expect.element(page.getByText(RECOVERED)).toBeVisible();
  // The help stays with the terminal it was opened for, though by now both are well. Its name
  // proves it, as the other one is called «Acceso».
  await expect.element(page.getByText('«Entrada» responde')).toBeVisible();
  // One call from two clicks, and with the USB path asked for.
  expect(accessControl.refreshTerminalStatus.mock.calls).toEqual([[{ caminoUsb: true }]]);

  await userEvent.keyboard('{Escape}');
  // Closing returns the focus to the indicator, so Enter opens the help again from the keyboard.
  await expect.element(button('Terminal en línea')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('El terminal funciona bien')).toBeVisible();
  expect(page.getByText(RECOVERED).query()).toBeNull();
  // Opened while all worked, it shows the one that now fails.
  push({ presence: ABSENT });
  await expect.element(page.getByText('Sin servicio')).toBeVisible();
});

/**
 * A declined permission is modelled as a successful answer with `ok` false, unlike a refused
 * restart, which is an error result.
 */
const restarted = (presence: TerminalPresence, cancelled = false) => okResult({ ok: !cancelled, cancelled, presence });

// The last column is the state left in the store. The declined case answers with an ONLINE
// presence and still expects ABSENT, so the presence of a cancelled restart must not be stored. A
// restart that doesn't help does store what it found, here LINK_DOWN.
test.each([
  ['is declined', restarted(ONLINE, true), 'Se canceló el permiso de Windows.', 'ABSENT'],
  ['helps', restarted(ONLINE), 'El terminal volvió a responder', 'ONLINE'],
  ['does not help', restarted(presenceOf({ state: 'LINK_DOWN' })), 'el terminal todavía no responde', 'LINK_DOWN'],
  ['is refused', errorResult('RESTART_IN_PROGRESS', 'Ya se está reiniciando'), 'Ya se está reiniciando', 'ABSENT'],
])('a restart that %s', async (_, answer, notice, state) => {
  accessControl.restartTerminalLink.mockResolvedValue(answer);
  await openHelp(OTHER, ABSENT);
  await button('Reiniciar la conexión').click();
  // `first()` lets the notice appear in more than one element.
  await expect.element(page.getByText(notice).first()).toBeVisible();
  // Sent once, and for t1, the terminal on show, not for the healthy t0.
  expect(accessControl.restartTerminalLink.mock.calls).toEqual([['t1']]);
  expect(useTerminalStatusStore.getState().byDeviceId.t1?.state).toBe(state);
});

// The store holds just an absent terminal, whose help and restart button would appear if an
// unknown id fell back to the worst one.
test('the help for a terminal not yet probed does not show another one', async () => {
  useTerminalStatusStore.getState().setSnapshot([ABSENT]);
  const screen = await renderScreen(<TerminalHelpDialog open onOpenChange={() => {}} deviceId="new" />);
  await expect.element(page.getByText('Revisando el terminal')).toBeVisible();
  expect(button('Reiniciar la conexión').query()).toBeNull();

  // Without the id the same dialog does go to the worst terminal, which shows that the id alone
  // made the difference.
  await screen.rerender(<TerminalHelpDialog open onOpenChange={() => {}} />);
  await expect.element(page.getByText('El terminal no responde')).toBeVisible();
});
