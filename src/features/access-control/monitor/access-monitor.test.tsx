import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MINUTE_MS } from '@/common/days/time-zones';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { RawAccessEvent } from '@main/bridge/types/door.types';
import { accessEventStore } from '../events/access-event-store';
import { AccessMonitorContent } from '../public/access-monitor-content';
import { doorEvent, installDoorBridge, LISTENING, REFUSED } from '../testing/door-bridge';

/**
 * Month 1 is February, as months count from zero; the noon is that of the computer running the
 * tests.
 */
const NOON = new Date(2026, 1, 4, 12).getTime();
/**
 * An ISO instant in UTC: ago(5) is 11:55 on the local clock.
 */
const ago = (minutes: number) => new Date(NOON - minutes * MINUTE_MS).toISOString();
/**
 * Turns "2026-02-04T17:55:00.000Z" into "2026-02-04 17:55:00Z". It relies on whole seconds, as
 * other milliseconds would stay in the text.
 */
const asSynced = (instant: string) => instant.replace('T', ' ').replace('.000', '');

// Only Date is replaced, so real timers keep running and the waits of the page still end. The
// returned function restores the clock after each test.
beforeEach(() => {
  vi.useFakeTimers({ now: NOON, toFake: ['Date'] });
  return () => void vi.useRealTimers();
});

/**
 * The two member rows of one user check that the newer, QRO-77, is the one shown. The entry 720
 * minutes back falls exactly on midnight and belongs to today; the one at 721 is from 23:59
 * yesterday, which leaves three rows in the list.
 */
const ROWS = {
  users: [{ id: 'u7', name: 'José', last_name: 'Núñez' }],
  members: [
    { user_id: 'u7', member_number: 'OLD-1', created_at: '2020-01-01T00:00:00Z' },
    {
      id: 'm7',
      user_id: 'u7',
      member_number: 'QRO-77',
      membership_expiration_date: '2026-02-14',
      created_at: ago(9999),
    },
  ],
  gymAccessLogs: [
    // As text, the synced form sorts before the desk's own.
    { user_id: 'u7', entry_time: asSynced(ago(5)) },
    { visitor_name: 'Técnico', access_type: 'GUEST', entry_time: ago(20) },
    { visitor_name: 'Madrugador', access_type: 'DAY_PASS', entry_time: asSynced(ago(720)) },
    { visitor_name: 'De ayer', entry_time: ago(721) },
  ],
} as const;

/**
 * The bridge is installed before rendering, because the screen already calls it when it mounts.
 */
async function open(options: ScreenOptions = { rows: ROWS }) {
  const door = installDoorBridge();
  return { door, ...(await renderScreen(<AccessMonitorContent />, options)) };
}

/**
 * Exact, since "5 min" would otherwise match "15 min" too.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const card = page.getByRole('region', { name: 'Último acceso', exact: true });
const recent = page.getByRole('region', { name: 'Últimos Accesos' });
const filter = page.getByRole('dialog', { name: 'Accesos al gimnasio' });

it("lists this computer's day newest first, and shows a refusal only on the card and only if it is later", async () => {
  const { history } = await open();
  // Text content joins neighbouring elements without a space, so "11:5514 feb" is the time 11:55
  // followed by the expiry date.
  await expect.element(recent).toHaveTextContent(/José Núñez11:5514 feb 2026 \(\d+d\)hace 5 min.*Técnico.*Madrugador/);
  expect(recent.getByRole('listitem').all()).toHaveLength(3);
  const { addEvent } = accessEventStore.getState();
  // The same minute as the logged entry of José: on a tie the pushed event takes the card.
  addEvent(doorEvent('Ana', { ...REFUSED, accessTime: ago(5) }));
  await expect.element(card).toHaveTextContent(/Ana.*ACCESO DENEGADO/);
  await expect.element(recent).not.toHaveTextContent('Ana');
  // One minute older than the logged entry, so the card goes back to José.
  addEvent(doorEvent('Beto', { ...REFUSED, accessTime: ago(6) }));
  await expect.element(card).toHaveTextContent(/José NúñezMiembro #QRO-77ACCESO PERMITIDO/);

  // This visitor has no user, hence no record to open.
  await expect.element(recent.getByRole('button', { name: /Técnico/ })).toBeDisabled();
  await page.getByTitle('Ver la ficha de José Núñez').click();
  expect(history.at(-1)).toBe('/users/u7');
});

it("opens the member's record for those who may not open users", async () => {
  // Access to users is not among the grants, so the same click must lead to the member record
  // instead.
  const { history } = await open({ rows: ROWS, grants: { reception: 'on', members: 'on' } });
  await page.getByTitle('Ver la ficha de José Núñez').click();
  expect(history.at(-1)).toBe('/members/m7');
});

it('filters by time and by name, and starts afresh at each opening', async () => {
  await open();
  await button('Usar filtros').click();
  // The default window takes the entries of 5 and 20 minutes ago and leaves out the one from
  // midnight.
  await expect.element(filter).toHaveTextContent('2 accesos en los últimos 30 min');
  await button('5 min').click();
  // The entry is exactly five minutes old, which shows that the border of a window is included.
  await expect.element(filter).toHaveTextContent('1 acceso en los últimos 5 min');
  const search = page.getByPlaceholder('Buscar por nombre o número de socio');
  // The missing accent and the trailing space must not matter. The visitor came 20 minutes ago, so
  // the name is found only once the window is widened.
  await search.fill('tecnico ');
  await expect.element(filter).toHaveTextContent('Ningún acceso coincide con «tecnico» en los últimos 5 min.');
  await button('Hoy').click();
  await expect.element(filter).toHaveTextContent(/TécnicoInvitado.*1 acceso en hoy/);
  await button('Cerrar').click();
  await expect.element(filter).not.toBeInTheDocument();
  await button('Usar filtros').click();
  await expect.element(filter).toHaveTextContent('2 accesos en los últimos 30 min');
});

it('finds who came before the rows of a full feed, and never says that they did not come', async () => {
  const early = { users: ROWS.users, members: ROWS.members };
  // These fill the feed to its limit with entries from 60 to 89.9 minutes ago. José, at 200
  // minutes, comes after them and can be reached only by asking the table.
  const visitors = Array.from({ length: 300 }, (_, place) => ({
    visitor_name: `Visita ${place}`,
    entry_time: ago(60 + place / 10),
  }));
  const { replica } = await open({
    rows: { ...early, gymAccessLogs: [...visitors, { user_id: 'u7', entry_time: ago(200) }] },
  });
  await button('Usar filtros').click();
  await button('Hoy').click();
  await expect.element(filter).toHaveTextContent('Los 300 accesos más recientes');
  const search = page.getByPlaceholder('Buscar por nombre o número de socio');
  const claims: string[] = [];
  // Records the page at each change, to catch a false "nobody matches" that shows for a moment
  // between typing and the answer; a check of the final state would miss it.
  const observer = new MutationObserver(() => claims.push(document.body.textContent));
  observer.observe(document.body, { subtree: true, childList: true, characterData: true });
  // The first text combines part of the name with part of the member number.
  for (const text of ['nunez 77', 'José']) {
    await search.fill(text);
    await expect.element(filter).toHaveTextContent(/José Núñez.*1 acceso en hoy/);
  }
  // Stopped before the next search, for which that same sentence is the right answer.
  observer.disconnect();
  expect(claims.filter((text) => text.includes('Ningún acceso coincide'))).toEqual([]);
  await search.fill('nadie');
  await expect.element(filter).toHaveTextContent('Ningún acceso coincide con «nadie» en hoy.');

  await replica.failReads('gymAccessLogs');
  // A new text forces a new read, which now fails; the dialog must say so and not report an
  // absence.
  await search.fill('Núñez');
  await expect.element(filter).toHaveTextContent('Falló la lectura de accesos al gimnasio');
});

it('never shows a failed read as a day without entries', async () => {
  await open({ unreadable: ['gymAccessLogs'] });
  await expect.element(recent).toHaveTextContent('Falló la lectura de accesos al gimnasio');
  await button('Usar filtros').click();
  await expect.element(filter).toHaveTextContent('Falló la lectura de accesos al gimnasio');
  // None of the sentences for an empty day may appear anywhere while the read is failing.
  expect(document.body.textContent).not.toMatch(/No hay accesos|Esperando acceso|Aún no hay|0 accesos/);
});

it('counts the events; stops the listener, and leaves it inactive when its start is refused', async () => {
  const { door } = await open();
  const strip = page.getByRole('region', { name: 'Servidor de eventos' });
  await expect.element(strip).toHaveTextContent(/Activo \(puerto 8081\).*Eventos: 4/);
  // Prepares the next status read to answer 5. The pushed event can be empty because the count is
  // taken from that status, not from the event.
  door.getEventServerStatus.mockResolvedValueOnce(okResult({ ...LISTENING, totalEventsProcessed: 5 }));
  door.push('access-control:raw-event', {} as RawAccessEvent);
  await expect.element(strip).toHaveTextContent('Eventos: 5');
  await button('Detener Servidor').click();
  // Refuses one start only, so the second press of Enter below succeeds.
  door.startEventServer.mockResolvedValueOnce(errorResult('EVENT_SERVER_START_FAILED', 'Port 8081 is already in use'));
  // The start button replaces the one just pressed and must receive the focus, or the keyboard
  // would have nothing to act on.
  await expect.element(button('Iniciar Servidor')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Error al iniciar el servidor').first()).toBeVisible();
  await expect.element(strip).toHaveTextContent('Inactivo');
  await expect.element(button('Iniciar Servidor')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(strip).toHaveTextContent('Activo');
});
