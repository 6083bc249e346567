/*
 * Checks the discovery of terminals in two parts: the reading of single answers, and whole probes
 * on a scripted socket and clock, where a test decides when the bind finishes, what arrives and
 * how far time moves. A probe has to be started first, then its bind is finished or failed. The
 * end of the window, or a failed bind, resolves the promise that is checked.
 */
import { expect, test } from 'vitest';
import { parseProbeMatch, runSadpProbe } from './sadp';
import { createScriptedUdp } from './testing/scripted-udp';

const answer = (fields: string) => `<ProbeMatch>${fields}</ProbeMatch>`;
const MAC = '<MAC>44:19:B6:0A:1B:2C</MAC>';

// An empty port becomes 0, because Number('') is 0 and finite, while 'abc' and a missing tag give
// NaN and fall back to 80. toMatchObject compares only the fields that a row names.
test.each([
  ['', { mac: '44-19-b6-0a-1b-2c', httpPort: 80, dhcpEnabled: false, activated: false, gateway: null, model: '' }],
  ['<HttpPort>abc</HttpPort>', { httpPort: 80 }],
  ['<HttpPort></HttpPort>', { httpPort: 0 }],
  ['<httpport>\n 8080\n</httpport><Activated>True</Activated>', { httpPort: 8080, activated: true }],
])('an answer with a MAC and %j', (fields, expected) => {
  expect(parseProbeMatch(answer(MAC + fields))).toMatchObject(expected);
});

test('an answer of opening tags alone is read once', () => {
  expect(parseProbeMatch(answer('<MAC>'.repeat(400_000)))).toBeNull();
});

test('the inquiry leaves each adapter three times, and each terminal is listed once', async () => {
  const { context, clock, socket, sent, finishBind, receive } = createScriptedUdp(['10.0.0.2', '192.0.0.10']);
  const probe = runSadpProbe(context, { windowMs: 1500 });
  finishBind();
  await new Promise(setImmediate);
  await clock.advance(1499);
  receive(sent[0]!.data, '10.0.0.2');
  receive(answer('<DeviceSN>no MAC</DeviceSN>'));
  receive(answer(MAC), '10.0.0.7');
  receive(answer('<MAC>aa-bb-cc-dd-ee-ff</MAC>'));
  receive(answer(MAC), '192.0.0.64');
  await clock.advance(1);

  expect((await probe).devices.map(({ mac, respondedFrom }) => [mac, respondedFrom])).toEqual([
    ['44-19-b6-0a-1b-2c', '192.0.0.64'],
    ['aa-bb-cc-dd-ee-ff', '0.0.0.0'],
  ]);
  expect(sent.map(({ from }) => from).join(' ')).toBe('10.0.0.2 192.0.0.10 '.repeat(3).trim());
  expect(new Set(sent.map(({ data, to }) => `${to} ${data.toString()}`)).size).toBe(1);
  expect(socket.isClosed).toBe(true);
});

test('an adapter that fails is a warning, and the others go on', async () => {
  const { context, clock, socket, sent, finishBind, fail } = createScriptedUdp(['10.0.0.2', '192.0.0.10']);
  const refuseFirst = (address?: string) => {
    if (address === '10.0.0.2') throw new Error('EINVAL');
  };
  socket.addMembership = (_group, address) => refuseFirst(address);
  socket.setMulticastInterface = refuseFirst;
  // A window of 300 ms closes before the second round at 350 ms, so one send from the working
  // adapter is all that is left to count.
  const probe = runSadpProbe(context, { windowMs: 300 });
  finishBind();
  await new Promise(setImmediate);
  fail('ECONNRESET');
  expect(socket.isClosed).toBe(false);
  await clock.advance(1000);
  expect((await probe).warnings).toEqual([
    'membership 10.0.0.2: EINVAL',
    'send 10.0.0.2: EINVAL',
    'socket: bind ECONNRESET',
  ]);
  expect(sent).toHaveLength(1);
});

test('a port that cannot be bound ends the probe at once', async () => {
  const { context, fail } = createScriptedUdp();
  const probe = runSadpProbe(context);
  fail('EADDRINUSE');
  expect(await probe).toEqual({ devices: [], interfacesProbed: [], warnings: ['socket: bind EADDRINUSE'] });
});
