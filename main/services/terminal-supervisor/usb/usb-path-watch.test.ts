/*
 * Runs the USB path watch inside a whole supervision with simulated adapters, then checks the
 * store of good paths against real files. The tests about moved adapters start from withGoodPath,
 * which waits until the path through port 2 is the baseline, and then look at the notice, the
 * audit entries and the number of reads. The minutes follow from the watch rules: a routine read
 * after 15, at least 3 between reads nobody asked for, and 30 healthy ones before a path is
 * adopted.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, test, vi } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { SPARE_ADAPTER } from '../../../../service/devices/adapters';
import { createTestContext } from '../../access/testing/test-context';
import { startSupervision } from '../testing/supervision';
import { createUsbBaselinesStore, USB_BASELINES_FILE } from './usb-baselines-store';

const MODEL = 'A001:0001';

/** A terminal on a direct cable, whose adapter has worked in port 2 long enough for that to be the good path. */
async function withGoodPath() {
  const supervision = await startSupervision();
  const { simulated, supervisor, run, settle, audited } = supervision;
  const direct = await supervision.addDirect();
  // Adoption needs 30 minutes and happens only as part of a read, so the wait runs just past the
  // routine read near minute 30.
  await run(31 * MINUTE_MS);
  expect(audited('USB_BASELINE_RECORDED')).toMatchObject([{ camino: expect.stringContaining('puerto 2') }]);
  return {
    ...supervision,
    ...direct,
    notice: () => supervisor.getSnapshot()[0]?.topologyChange,
    moveTo: (port: number) => simulated.changeAdapter(SPARE_ADAPTER, { usb: { model: MODEL, port } }),
    async recheck() {
      await supervisor.runNow({ releerCaminoUsb: true });
      await settle();
    },
  };
}

test('a moved adapter is announced once after its link cut, and its place is adopted after half a healthy hour', async () => {
  const { run, terminal, reportDrop, moveTo, notice, pushes, audited, baselines, id } = await withGoodPath();
  moveTo(3);
  reportDrop(terminal);
  // The last routine read is under 3 minutes old, so even a new cut has to wait: nothing after 2
  // minutes, the notice after the third.
  await run(2 * MINUTE_MS);
  expect(notice()).toBeUndefined();
  await run(MINUTE_MS);
  expect(notice()).toMatchObject({ kinds: ['port'], after: expect.stringContaining('puerto 3') });

  await run(20 * MINUTE_MS);
  // The second drop starts the healthy time anew. After 29 minutes the path is still too young;
  // the first routine read past 30 comes at most 15 minutes later, which 29 + 17 = 46 minutes
  // cover.
  reportDrop(terminal);
  await run(29 * MINUTE_MS);
  expect(notice()).toBeDefined();
  await run(17 * MINUTE_MS);
  expect(pushes().map(({ presence }) => presence.topologyChange?.kinds)).toEqual([undefined, ['port'], undefined]);
  expect(audited('USB_PATH_CLEARED')).toMatchObject([{ motivo: 'linea-base' }]);
  expect((await baselines.get(id))?.hops[0]?.location).toContain('Port_#0003');
});

test('only a re-check by hand reads at once, and sees the adapter put back', async () => {
  const { moveTo, notice, recheck, supervisor, settle, audited } = await withGoodPath();
  moveTo(3);
  // No drop was reported and the last read is recent, so an ordinary pass has no reason to read.
  await supervisor.runNow();
  await settle();
  expect(notice()).toBeUndefined();
  await recheck();
  expect(notice()).toBeDefined();

  moveTo(2);
  await recheck();
  expect(notice()).toBeUndefined();
  expect(audited('USB_PATH_CLEARED')).toMatchObject([{ motivo: 'volvio' }]);
});

test('a re-check that arrives during a read gets a read of its own right after it', async () => {
  const { addDirect, run, supervisor, baselines, usbReads, settle } = await startSupervision();
  await addDirect();
  await run(MINUTE_MS);
  let goOn!: (baseline: null) => void;
  // The held baseline stops the next read before it reaches PowerShell, so it is still in progress
  // when the second request comes in.
  vi.spyOn(baselines, 'get').mockReturnValueOnce(new Promise((resolve) => (goOn = resolve)));
  await supervisor.runNow({ releerCaminoUsb: true });
  await supervisor.runNow({ releerCaminoUsb: true });
  // Still the one read of the first minute. Once released, the held read makes two, and the
  // request that came meanwhile makes three.
  expect(usbReads()).toBe(1);
  goOn(null);
  await settle();
  expect(usbReads()).toBe(3);
});

test('an adapter that came back as a new card is found by its model', async () => {
  const { simulated, moveTo, notice, recheck } = await withGoodPath();
  moveTo(3);
  // moveTo finds the adapter by its usual alias, so the move must come before the rename. The new
  // card has neither that alias nor an address, which leaves the model to go by.
  simulated.changeAdapter(SPARE_ADAPTER, { alias: 'Ethernet 3', dhcp: true, addresses: [] });
  await recheck();
  expect(notice()).toMatchObject({ readByModel: true, nicAlias: { before: SPARE_ADAPTER, after: 'Ethernet 3' } });
});

test('a path found by the model is announced once and never adopted, however well the terminal answers', async () => {
  const { network, moveTo, run, audited } = await withGoodPath();
  const profile = await network.hostNetworkProfile();
  const nics = profile.nics.filter(({ interfaceAlias }) => interfaceAlias !== SPARE_ADAPTER);
  // Only the profile loses the adapter. The terminal goes on answering, so 50 minutes would be
  // ample for an adoption if the path had not been found by its model.
  vi.spyOn(network, 'hostNetworkProfile').mockResolvedValue({ ...profile, nics });
  moveTo(3);
  await run(50 * MINUTE_MS);
  expect([audited('USB_PATH_CHANGED').length, audited('USB_BASELINE_UPDATED').length]).toEqual([1, 0]);
});

test('the usual adapter is read while it has a link, and then the one that has', async () => {
  const { simulated, notice, recheck } = await withGoodPath();
  const usual = simulated.adapter(SPARE_ADAPTER)!;
  const addresses = [{ ip: '192.0.0.11', prefixLength: 24 }];
  // The second adapter differs in model and port, so the kinds tell which one was read: a port
  // alone means the usual one.
  simulated.adapters.push({ ...usual, alias: 'Ethernet 3', addresses, usb: { model: 'A001:0002', port: 4 } });
  await simulated.addTerminal({ pluggedInto: 'Ethernet 3', ipAddress: '192.0.0.65' });
  simulated.changeAdapter(SPARE_ADAPTER, { usb: { model: MODEL, port: 3 } });
  await recheck();
  expect(notice()?.kinds).toEqual(['port']);

  simulated.changeAdapter(SPARE_ADAPTER, { plugged: false });
  await recheck();
  expect(notice()).toMatchObject({ kinds: ['adapter'], nicAlias: { after: 'Ethernet 3' } });
});

test('a link cut gets three reads without data, then waits for the routine read', async () => {
  const { simulated, run, usbReads, notice } = await withGoodPath();
  const before = usbReads();
  simulated.adapters.pop();
  simulated.publish();
  // The tries come about 3 minutes apart and are over within some 10. The next routine read is due
  // 15 minutes after the last of them, beyond these 20.
  await run(20 * MINUTE_MS);
  expect(usbReads() - before).toBe(3);
  expect(notice()).toBeUndefined();
});

test.each([
  ['is on the gym’s network', false],
  ['seems to have its own adapter only because the adapters could not be read', true],
])('no path is read for a terminal that %s', async (_, adapterQueryFails) => {
  const { add, run, usbReads, simulated } = await startSupervision();
  simulated.set({ adapterQueryFails });
  await add();
  await run(MINUTE_MS);
  expect(usbReads()).toBe(0);
});

describe('the file of good paths', () => {
  const baseline = { recordedAt: '2026-01-09T15:00:00.000Z', terminalIp: '192.0.0.64', nicAlias: 'USB', hops: [] };

  function openStore() {
    vi.spyOn(console, 'error').mockReturnValue();
    const { context, audit } = createTestContext();
    return {
      store: createUsbBaselinesStore(context),
      audit,
      file: path.join(context.app.userDataPath, USB_BASELINES_FILE),
    };
  }

  // A wrong version, a list in place of the map, an entry without its alias (JSON.stringify drops
  // an undefined value) and a hop with an empty id.
  test.each([
    { version: 2, terminales: { a: baseline } },
    { version: 1, terminales: [] },
    { version: 1, terminales: { a: { ...baseline, nicAlias: undefined } } },
    { version: 1, terminales: { a: { ...baseline, hops: [{ id: '' }] } } },
  ])('is set aside when it holds %j', async (content) => {
    const { store, audit, file } = openStore();
    writeFileSync(file, JSON.stringify(content));
    expect(await store.get('a')).toBeNull();
    expect(audit).toMatchObject([{ action: 'TERMINAL_USB_BASELINE_FILE_CORRUPT' }]);
  });

  test('is not replaced while it cannot be read', async () => {
    const { store, file } = openStore();
    // A folder in the file's place makes reading fail in another way than a missing file does.
    // Saving then would lose the stored paths, so it must reject.
    mkdirSync(file);
    await expect(store.save('b', baseline)).rejects.toThrow('no se pudo leer');

    rmSync(file, { recursive: true });
    writeFileSync(file, JSON.stringify({ version: 1, terminales: { a: baseline } }));
    // The same store reads again after its failure, and neither of two saves at once may lose the
    // other's entry or the one already there.
    await Promise.all([store.save('b', baseline), store.save('c', baseline)]);
    expect(Object.keys(JSON.parse(readFileSync(file, 'utf8')).terminales)).toEqual(['a', 'b', 'c']);
  });
});
