/*
 * Checks the bridge as a page sees it: `exposeBridge` fills an empty object in place of the
 * window, over a fake transport that records what would have crossed to the main process. Calls
 * that get through land in `sent`, so an empty `sent` proves that the preview lock refused them in
 * the window. In the other direction `emit` plays the main process and reaches the listeners.
 * Further cases check the declared channels and the window material read from the bridge
 * arguments.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PageListener, PageTransport } from '../../platform/page/transport';
import { buildApi } from './build-api';
import { IPC_CHANNELS } from './channels';
import type { RawChannelBridge, WindowApi } from './contract';
import { exposeBridge } from './expose-bridge';
import { API_NAMESPACES } from './namespaces';
import { createPreviewWriteLock } from './preview-write-lock';

/** A road to the main process that records what travels on it. */
function fakeTransport(bridgeArguments: string[] = []) {
  const listeners = new Map<string, PageListener[]>();
  const sent: unknown[][] = [];
  const transport: PageTransport = {
    bridgeArguments,
    invoke: async (channel, args) => {
      sent.push([channel, ...args]);
      return { success: true, data: channel };
    },
    send: (channel, args) => void sent.push([channel, ...args]),
    on: (channel, listener) => void listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    // Drops every entry with this identity. The raw bridge must therefore hand over a different
    // function at each `on`, or one `off` would remove both subscriptions of the same listener.
    off: (channel, listener) =>
      void listeners.set(
        channel,
        (listeners.get(channel) ?? []).filter((one) => one !== listener),
      ),
    removeAllListeners: (channel) => void listeners.delete(channel),
  };
  return {
    transport,
    sent,
    emit: (channel: string, ...args: unknown[]) => listeners.get(channel)?.forEach((l) => l({}, ...args)),
  };
}

type Page = { api: WindowApi; rawChannelBridge: RawChannelBridge; nuboVentana: string };

function openPage(bridgeArguments?: string[]) {
  const road = fakeTransport(bridgeArguments);
  const page = {} as Page;
  exposeBridge(page, road.transport);
  return { page, ...road };
}

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

describe('window.api', () => {
  it('offers every request channel exactly once, 47 of them as writes', () => {
    const methods = API_NAMESPACES.flatMap(({ methods }) => Object.values(methods));
    // The set drops repeats, the list below does not; both being 89 proves that no channel is
    // declared twice. A new channel changes these numbers, and a new write also the 47.
    expect(new Set(methods.map(({ channel }) => channel)).size).toBe(89);
    expect(methods).toHaveLength(89);
    expect(methods.filter(({ writes }) => writes)).toHaveLength(47);
  });

  it('passes every argument on, declared or not', async () => {
    const { page, sent } = openPage();
    await page.api.accessControl.syncMember('socio-1', { saleId: 'venta-1' });
    expect(sent).toEqual([['db:access-control:sync-member', 'socio-1', { saleId: 'venta-1' }]]);
  });

  it('refuses declarations that would slip past the preview lock', () => {
    // The cast lets through declarations that the type would reject, so that the check at run time
    // is what gets tested.
    const declare = (methods: object) =>
      buildApi(
        [{ namespace: 'caja', description: '', methods } as never],
        fakeTransport().transport,
        createPreviewWriteLock(),
      );
    expect(() => declare({ cobrar: { channel: 'caja:cobrar' } })).toThrow(
      "Invalid API configuration for 'caja': Method 'cobrar' must declare `writes` (true/false)",
    );
    // One error gathers all problems in the order of the methods. `b` is not blamed for `writes`,
    // which it declares, and `a` gets a single problem since a null has nothing more to inspect.
    expect(() => declare({ a: null, b: { channel: '', writes: true, params: 'x' } })).toThrow(
      "Method 'a' must be a valid object, Method 'b' must have a valid channel string, Method 'b' params must be an array if provided",
    );
  });
});

describe('preview write lock', () => {
  it.each(['   ', '', null, 7])('a label of %j turns it off', async (label) => {
    const { page, sent } = openPage();
    page.api.writeLock.set('Recepción');
    // The lock is on at this point, so the write below gets through only if this label really
    // turned it off.
    page.api.writeLock.set(label);
    await page.api.db.execute('DELETE FROM sales');
    expect(sent).toHaveLength(1);
  });

  it('refuses writes in the window, under the trimmed label', async () => {
    const { page, sent } = openPage();
    page.api.writeLock.set('  Recepción ');
    expect(await page.api.db.execute('DELETE FROM sales')).toEqual({
      success: false,
      error: {
        code: 'PREVIEW_WRITE_BLOCKED',
        message: 'Estás viendo la app como «Recepción»: los cambios no se guardan. Sal de «Ver como» para hacerlos.',
        channel: 'db:powersync:execute',
      },
    });
    expect(sent).toEqual([]);
  });

  it('also covers the raw road, and lets reads and connecting through', async () => {
    const { page, sent } = openPage();
    page.api.writeLock.set('Recepción');
    // `send` has no answer to carry a refusal, so the only trace is that nothing was sent.
    page.rawChannelBridge.send('printer:print-sale-ticket', {});
    expect(await page.rawChannelBridge.invoke('db:powersync:execute-batch', [])).toMatchObject({ success: false });
    expect(sent).toEqual([]);
    await page.api.db.query('SELECT 1');
    await page.api.db.connect('token');
    await page.rawChannelBridge.invoke('db:powersync:query', 'SELECT 1');
    expect(sent.map(([channel]) => channel)).toEqual([
      'db:powersync:query',
      'db:powersync:connect',
      'db:powersync:query',
    ]);
  });
});

describe('rawChannelBridge', () => {
  it('unsubscribes the very listener that was subscribed, once a call', () => {
    const { page, emit } = openPage();
    const [first, second] = [vi.fn(), vi.fn()];
    const channel = IPC_CHANNELS.NOW_PLAYING.TICK;
    page.rawChannelBridge.on(channel, first);
    page.rawChannelBridge.on(channel, first);
    page.rawChannelBridge.on(channel, second);
    // `first` is subscribed twice and this takes away one of the two, so the first `emit` calls
    // `first` once and `second` once. The next `off` removes the last one, and from then on only
    // `second` counts up.
    page.rawChannelBridge.off(channel, first);
    emit(channel);
    expect([first.mock.calls.length, second.mock.calls.length]).toEqual([1, 1]);
    page.rawChannelBridge.off(channel, first);
    emit(channel);
    expect([first.mock.calls.length, second.mock.calls.length]).toEqual([1, 2]);
    page.rawChannelBridge.removeAllListeners(channel);
    emit(channel);
    expect(second).toHaveBeenCalledTimes(2);
  });
});

// An unknown material such as `vidrio` and a missing argument both give `ninguno`; the second row
// shows that the argument need not come first.
it.each([
  [['--nubo-ventana=acrylic'], 'acrylic'],
  [['--otra', '--nubo-ventana=transparente'], 'transparente'],
  [['--nubo-ventana=vidrio'], 'ninguno'],
  [[], 'ninguno'],
])('the window material in %j is %s', (args, material) => {
  expect(openPage(args).page.nuboVentana).toBe(material);
});
