/*
 * Checks the Spanish help that a terminal's presence is turned into, from the full guide down to
 * the badge and the one-line summary of several terminals. A case names just the fields it
 * changes; `presenceOf`, `pathChangeOf` and `flapEvidenceOf` fill in the rest, and with no changes
 * they describe a terminal that is online and well. The assertions look at wording, at the order
 * of the steps and at which reader gets a text, because one fact, such as a moved USB adapter, may
 * go to reception, to the administrator or to both.
 */
import { describe, expect, test } from 'vitest';
import type { TerminalPresence, UsbPathChange } from '@main/bridge/types/terminal-status.types';
import { flappingBadge } from './presence-badges';
import { guiaDelTerminal, guiaPorEstado, sinceTimeText, TERMINAL_ADMIN_HINT } from './terminal-guide';
import { terminalSummary } from './terminal-summary';
import { flapEvidenceOf, pathChangeOf, presenceOf } from './testing/presences';
import { pasoDelCambioDeCamino, textoDelCambioDeCamino, topologyChangeTitle } from './usb-path-texts';

/**
 * Built from local date parts and then turned into ISO, so the expected «14:05» holds in whatever
 * time zone the tests run.
 */
const SILENT = { eventsSilentSince: new Date(2026, 2, 9, 14, 5).toISOString() };
const RENAMED = { nicAlias: { before: 'Ethernet 2', after: 'Ethernet 5' } };
/**
 * `as const` keeps the literal type `true`; a plain `true` would widen to `boolean` in this
 * object.
 */
const NEW_CARD = { ...RENAMED, readByModel: true as const };

describe('the help for a terminal', () => {
  test.each<[Partial<TerminalPresence>, string]>([
    [{ deviceName: '' }, 'El terminal responde y envía las entradas a esta computadora.'],
    [{ state: 'LINK_DOWN' }, 'Esta computadora no detecta el cable de red que va a «Entrada».'],
    [
      { state: 'LINK_DOWN', linkNicAlias: 'Ethernet 2' },
      'Esta computadora no detecta el cable de red que va a «Entrada» (tarjeta Ethernet 2).',
    ],
    [
      { ...SILENT, flapping: true },
      '«Entrada» responde, pero no ha enviado ningún aviso a esta computadora desde las 14:05.',
    ],
    [{ flapping: true }, 'La conexión se corta y vuelve. Las entradas'],
    [
      { flapping: true, flapEvidence: flapEvidenceOf() },
      'En los últimos 15 minutos la conexión cambió de estado 4 veces.',
    ],
    [{ flapping: true, flapEvidence: flapEvidenceOf({ terminalReportedDrops: 3 }) }, 'el terminal reportó 3 cortes'],
    [{ state: 'ABSENT', flapping: true, ...SILENT }, 'no puede comunicarse con «Entrada».'],
  ])('explains %j', (given, text) => {
    // A fragment is enough here, so the rest of a sentence can be reworded without touching the
    // table. The silent and flapping row shows that silence wins, and the ABSENT row shows that
    // neither flag counts once the terminal is not online.
    expect(guiaDelTerminal(presenceOf(given)).explicacion).toContain(text);
  });

  test.each<[string, Partial<TerminalPresence>, RegExp]>([
    [
      'a refused password',
      { state: 'ABSENT', credentialsRefused: true },
      /escribe su usuario y su contraseña actuales/,
    ],
    ['a terminal out of the box', { state: 'NOT_ACTIVATED' }, /Actívalo en su propia pantalla/],
  ])('%s sends nobody to the cable, and tells the administrator what to do', (_name, given, note) => {
    // Both cases also get a dedicated card and a moved adapter, the two things that elsewhere
    // bring a restart button or a first step about the port. Neither may do so here.
    const topologyChange = pathChangeOf();
    const guide = guiaDelTerminal(presenceOf({ ...given, dedicatedNicAlias: 'Ethernet 2', topologyChange }));
    // Joining the steps lets `^` test the very first one: a step about the adapter placed before
    // it would fail the match.
    expect(guide.pasos.join(' ')).toMatch(/^Esto no se arregla desde recepción/);
    expect([guide.ofrecerReinicio, guide.paraElAdministrador]).toEqual([false, expect.stringMatching(note)]);
  });

  test('an unreadable instant is not shown', () => {
    expect(sinceTimeText('ayer')).toBe('hace un momento');
  });

  // The restart needs both a state that it can help, ABSENT or LINK_DOWN, and a card dedicated to
  // the terminal. The NO_IP row has the card and is still refused.
  test.each<[Partial<TerminalPresence>, boolean]>([
    [{ state: 'ABSENT', dedicatedNicAlias: 'Ethernet 2' }, true],
    [{ state: 'LINK_DOWN', dedicatedNicAlias: 'Ethernet 2' }, true],
    [{ state: 'ABSENT', dedicatedNicAlias: null }, false],
    [{ state: 'NO_IP', dedicatedNicAlias: 'Ethernet 2' }, false],
  ])('for %j the restart is offered: %s', (given, offered) => {
    expect(guiaDelTerminal(presenceOf(given)).ofrecerReinicio).toBe(offered);
  });

  test('the administrator is told a changed address, also beside a moved adapter', () => {
    const sadp = {
      mac: '02-00-00-00-01-01',
      ipAddress: '192.168.1.7',
      respondedFrom: '192.168.1.101',
      activated: true,
    };
    // `respondedFrom` and `ipAddress` differ in this answer, so the match below proves that the
    // note quotes `respondedFrom`. It also fixes the order: first the changed address, then the
    // adapter.
    const guide = guiaDelTerminal(presenceOf({ state: 'IP_CHANGED', sadp, topologyChange: pathChangeOf() }));
    expect(guide.paraElAdministrador).toMatch(/^Ahora responde en 192\.168\.1\.101 .* El adaptador funcionaba bien/);
  });

  test('a moved adapter comes first in the steps only where it may be the cause', () => {
    const topologyChange = pathChangeOf();
    // Built with `responde` false, yet compared below with the flapping case too, where the guide
    // passes true. So for this default change the flag must make no difference to the step.
    const step = pasoDelCambioDeCamino(topologyChange, false);
    const moved = (given: Partial<TerminalPresence>) => guiaDelTerminal(presenceOf({ ...given, topologyChange }));
    // The same presence without the path change, as the baseline that the moved adapter may only
    // add to.
    const usualSteps = (given: Partial<TerminalPresence>) => guiaPorEstado(presenceOf(given)).pasos;

    for (const given of [{ state: 'ABSENT' }, { state: 'LINK_DOWN' }, { flapping: true }] as const)
      expect(moved(given).pasos).toEqual([step, ...usualSteps(given)]);
    // The usual first step says that reception can't fix this. It must go, since the step put
    // before it is one that reception can do.
    expect(moved({ state: 'OFF_SUBNET' }).pasos).toEqual([step, TERMINAL_ADMIN_HINT]);
    // Here the adapter is not taken for the cause: a missing address has its own remedy, and
    // silence counts before flapping. The steps stay as they were and only the administrator reads
    // about the port.
    for (const given of [{ state: 'NO_IP' }, { ...SILENT, flapping: true }] as const) {
      expect(moved(given).pasos).toEqual(usualSteps(given));
      expect(moved(given).paraElAdministrador).toMatch(/no lo muevas\.$/);
    }
    // A healthy terminal keeps its usual explanation and has the notice about the port added after
    // it. The administrator's note then goes on to say what follows if all keeps working.
    expect(moved({}).explicacion).toMatch(/computadora\. Su adaptador de red está conectado en otro puerto/);
    expect(moved({}).paraElAdministrador).toMatch(/no lo muevas\. Si sigue funcionando bien, en media hora/);
  });
});

describe('the texts for a moved adapter', () => {
  // Each note in the table below starts with this sentence, so the rows hold only what comes after
  // it.
  const PATHS = 'El adaptador funcionaba bien conectado así: puerto 2. Ahora: puerto 3.';
  const PUT_BACK = 'Si sabes en qué puerto estaba, regrésalo exactamente a ese; si no, no lo muevas.';

  // The flags change the advice for one and the same change. With a new card, a terminal that
  // answers gets just the two names, while one that doesn't is also told that the fixed address
  // was lost. The last row has two kinds, and there the note speaks of the other adapter and not
  // of the speed.
  test.each<[Partial<UsbPathChange>, { responde?: boolean; sano?: boolean }, string]>([
    [NEW_CARD, { responde: true, sano: true }, `La tarjeta ahora es «Ethernet 5» (antes «Ethernet 2»). ${PUT_BACK}`],
    [
      NEW_CARD,
      {},
      `Windows lo tomó como una tarjeta nueva («Ethernet 5»; antes «Ethernet 2»), sin la dirección fija del terminal. ${PUT_BACK} En su puerto de siempre recupera la dirección.`,
    ],
    [{ kinds: ['speed'] }, {}, 'Sigue en el mismo lugar pero va más lento: suele ser el cable o el puerto.'],
    [{ kinds: ['adapter', 'speed'] }, { responde: true }, 'Es otro adaptador, y el terminal ya responde por él.'],
  ])('the note for %j with %j', (change, flags, rest) => {
    expect(textoDelCambioDeCamino(pathChangeOf(change), flags)).toBe(`${PATHS} ${rest}`);
  });

  test('a slower adapter that became a new card is named once', () => {
    // `kinds` comes after the spread, so the change is only one of speed while the renamed card
    // stays in it. No flags are passed, which leaves them at their defaults.
    const note = textoDelCambioDeCamino(pathChangeOf({ ...NEW_CARD, kinds: ['speed'] }));
    expect(note).toContain(`${PATHS} Sigue en el mismo lugar pero va más lento, y al cambiar`);
    // The lazy pattern with `g` collects each quoted name on its own. A single entry means that
    // the new alias appears once and the old one not at all.
    expect(note.match(/«.*?»/g)).toEqual(['«Ethernet 5»']);
  });

  // Ports and hubs share one title, even when the speed changed as well. What differs is the step:
  // an added hub is mentioned, a removed one alone is not, and both together read as other hubs.
  test.each<[Partial<UsbPathChange>, string]>([
    [{ kinds: ['speed', 'port'] }, 'funcionaba bien. Si sabes'],
    [{ kinds: ['hub-removed'] }, 'funcionaba bien. Si sabes'],
    [{ kinds: ['hub-added'] }, 'funcionaba bien y ahora pasa por un concentrador (hub). Si sabes'],
    [{ kinds: ['hub-added', 'hub-removed'], ...NEW_CARD }, 'otros concentradores (hubs). Por eso Windows lo tomó'],
  ])('%j is a change of port', (given, text) => {
    expect(topologyChangeTitle(pathChangeOf(given))).toBe('Cambió de puerto USB');
    expect(pasoDelCambioDeCamino(pathChangeOf(given), false)).toContain(text);
  });
});

// Covers the three sources of the remedy: no evidence, counted changes, and drops that the
// terminal reported. Zero reported drops fall back to the 4 changes, and a window of 20 seconds is
// shown as 1 minute, not 0. With a moved adapter the advice about the port takes the place of the
// one about the cable.
test.each<[Partial<TerminalPresence>, RegExp]>([
  [{}, /^El enlace del terminal se cae y vuelve/],
  [
    { flapEvidence: flapEvidenceOf({ terminalReportedDrops: 0, windowMs: 20_000 }) },
    /^El enlace de red pierde la conexión: 4 cambios en los últimos 1 minutos\..* tarde\. Revisa el cable/,
  ],
  [
    { flapEvidence: flapEvidenceOf({ terminalReportedDrops: 5, nicAlias: 'USB' }), topologyChange: pathChangeOf() },
    /^La tarjeta USB pierde la conexión: el terminal reportó 5 caídas.* tarde\. El adaptador .* no lo muevas\.$/,
  ],
])('the badge of an unstable link with %j', (given, remedy) => {
  expect(flappingBadge(presenceOf({ ...given, flapping: true }))?.remedy).toMatch(remedy);
  // Evidence or a path change alone must not bring up the badge; only `flapping` does.
  expect(flappingBadge(presenceOf(given))).toBeNull();
});

// Two problems of different kinds leave `state` null, while two of the same kind keep it. The name
// order has to respect accents: «Área de pesas» goes before «Bodega», though a plain comparison of
// characters would put it after.
test.each<[string, Partial<TerminalPresence>[], object]>([
  ['one problem', [{}, { state: 'NO_IP' }], { deviceId: '1', label: 'Terminal sin dirección', state: 'NO_IP' }],
  [
    'an error beats a warning',
    [{ flapping: true, deviceName: 'Acceso' }, { state: 'ABSENT' }],
    { deviceId: '1', tone: 'error', label: '2 terminales con problemas', state: null },
  ],
  [
    'equal problems go by name',
    [{ state: 'ABSENT', deviceName: 'Bodega' }, { state: 'ABSENT', deviceName: 'Área de pesas' }, {}],
    { deviceId: '1', label: '2 terminales con problemas', state: 'ABSENT' },
  ],
])('the summary of all terminals: %s', (_, list, summary) => {
  // The position in the list becomes the id, so an expected `deviceId` of '1' means the second
  // terminal of the row. `toMatchObject` lets the summary carry more fields than the row names.
  expect(terminalSummary(list.map((given, at) => presenceOf({ ...given, deviceId: String(at) })))).toMatchObject(
    summary,
  );
});
