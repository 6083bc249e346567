/*
 * Runs the whole terminal step in a browser against a fake bridge whose access control methods are
 * mocks. The simulated terminal is little more than the address in answersAt: probes compare
 * against it, and a move rewrites it. A test first shapes the replies, then lets a helper walk the
 * screen to a common point, and finally checks the visible text and the calls that reached the
 * bridge. Replies that the step reads on its way must be set before the click that leads to them.
 * The live tests also replace part of the clock, so a minute of waiting takes no time.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { BROKEN_NIC, GYM_NIC, profileOf, TERMINAL_NIC, UNPLUGGED_NIC } from '@/common/testing/network-profiles';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { errorResult, okResult } from '@main/bridge/envelope';
import { TerminalStep } from './terminal-step';
import { fingerEvent, TERMINAL_IP } from './testing/finger-event';

const FACTORY = '192.0.0.64';
const PASSWORD = 'right';

/** Where a terminal answers. */
let answersAt: string | null;

/**
 * Built anew for each test, so overridden replies and recorded calls don't leak into the next one.
 * A probe at answersAt with a wrong password still reports a terminal but no deviceInfo, which is
 * how a refusal looks. The calls that change an adapter or hand out an address have no default
 * reply, so a test that gets that far must supply one.
 */
const createMethods = () => ({
  getHostNetworkProfile: vi.fn().mockResolvedValue(okResult(profileOf())),
  probeDevice: vi.fn(async ({ ip, credentials }) =>
    okResult({ isIsapiDevice: ip === answersAt, deviceInfo: credentials?.password === PASSWORD ? {} : undefined }),
  ),
  listDevices: vi.fn().mockResolvedValue(okResult([])),
  sadpProbe: vi.fn().mockResolvedValue(okResult({ devices: [] })),
  discoverDevices: vi.fn(async () =>
    okResult({ devices: [{ ipAddress: answersAt }], terminalsWithoutIp: [] as object[] }),
  ),
  setNicStaticIp: vi.fn(),
  restoreNicDhcp: vi.fn(),
  provisionTerminalIp: vi.fn(),
  suggestFreeIp: vi.fn().mockResolvedValue(okResult({ ip: TERMINAL_IP })),
  moveDeviceNetwork: vi
    .fn()
    .mockImplementation(async ({ target }) => okResult({ newIp: (answersAt = target.ipAddress) })),
  addDevice: vi.fn().mockResolvedValue(okResult({ id: 't1' })),
  updateDevice: vi.fn(async (id: string) => okResult({ id })),
  setEventHost: vi.fn().mockResolvedValue(okResult({})),
  syncDeviceTime: vi.fn().mockResolvedValue(okResult({})),
  startLinkWatch: vi.fn().mockResolvedValue(okResult({})),
  stopLinkWatch: vi.fn().mockResolvedValue(okResult(null)),
  getEventServerStatus: vi.fn().mockResolvedValue(okResult({ isRunning: true })),
});

let accessControl: ReturnType<typeof createMethods>;
let bridge: ReturnType<typeof installFakeBridge>;

// The bridge receives the very object that the tests go on to alter, so the mocks are created
// first. With answersAt at null no probe finds a terminal until a test says where it is.
beforeEach(() => {
  answersAt = null;
  accessControl = createMethods();
  bridge = installFakeBridge({ accessControl });
});

const button = (name: string | RegExp) => page.getByRole('button', { name });
const sees = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();

async function choose(cabling: 'Con un cable directo' | 'A la red del gimnasio', options: ScreenOptions = {}) {
  await renderScreen(<TerminalStep />, options);
  await button(cabling).click();
}

/**
 * The keys go to whatever has the focus, so typing before the field has it would lose the
 * password. The wait also proves that the form focuses the field by itself. The exact match keeps
 * out the longer label "Contraseña del terminal" of the cable panel.
 */
async function enterPassword(password: string) {
  await expect.element(page.getByLabelText('Contraseña', { exact: true })).toHaveFocus();
  await userEvent.keyboard(`${password}{Enter}`);
}

/**
 * Ends at the credentials form. The spaces around the address matter: untrimmed, it would not
 * equal answersAt and the probe would miss.
 */
async function pickByAddress(options?: ScreenOptions) {
  answersAt = TERMINAL_IP;
  await choose('A la red del gimnasio', options);
  await page.getByLabelText('¿Ya conoces la IP').fill(` ${TERMINAL_IP} `);
  await button('Probar').click();
  await button('Usar este').click();
}

/**
 * answersAt is still null, so the factory search fails and the warning offers to configure the
 * terminal unseen. The password can't be checked at that point: even a wrong one leads to the
 * move, and is refused only afterwards at the new address. Keeping the current address must not be
 * offered here.
 */
async function moveFactoryTerminal(password: string) {
  await choose('A la red del gimnasio');
  await button('Buscar terminal de fábrica').click();
  await button('Configurar terminal de fábrica').click();
  await enterPassword(password);
  await expect.element(button('Mover terminal a mi red')).toBeVisible();
  expect(button('Dejar la IP actual').query()).toBeNull();
  await button('Mover terminal a mi red').click();
}

const CENTRO = { id: 'b1', name: 'Centro' };
const TWO_BRANCHES = { branches: [CENTRO, { id: 'b2', name: 'Juriquilla' }] };
const branchField = () => page.getByRole('combobox', { name: 'Sucursal' });
const inBranch = (branchId: string | null) => ({ currentGymContext: { gymId: 'g1', branchId, role: null } });

describe('the branch of a new terminal', () => {
  // The cases cover a single branch, a user tied to one of several, and a user whose own branch is
  // closed, where the remaining active one wins.
  test.each<[string, ScreenOptions, string]>([
    ['is the only one, without a question', { session: inBranch(null) }, 'b1'],
    ['is that of the user, in a gym with several', { rows: TWO_BRANCHES, session: inBranch('b2') }, 'b2'],
    [
      'is the only active one, also for a user of a closed one',
      { rows: { branches: [CENTRO, { id: 'b2', is_active: false }] }, session: inBranch('b2') },
      'b1',
    ],
  ])('%s', async (_, options, branchId) => {
    await pickByAddress(options);
    await expect.element(page.getByLabelText('Contraseña', { exact: true })).toBeVisible();
    // Compares by identity: only the second case passes this very object, so only there may the
    // field exist. The query doesn't wait, which is why the form has to be visible first.
    expect(branchField().query() !== null).toBe(options.rows === TWO_BRANCHES);
    await enterPassword(PASSWORD);
    await sees('Configurando el terminal');
    // Matching the whole list of calls also checks its length, so a second registration would fail
    // here. The other tests rely on this too.
    expect(accessControl.addDevice.mock.calls).toMatchObject([[{ branchId }]]);
  });

  // The password is filled in without Enter, because the form must stay closed until a branch is
  // chosen. After the move only the password is typed again, so the b2 in the registration can
  // only come from the first choice.
  test('is asked of a user of all branches, and outlasts the move and a refused password', async () => {
    await choose('A la red del gimnasio', { rows: TWO_BRANCHES, session: inBranch(null) });
    await button('Buscar terminal de fábrica').click();
    await button('Configurar terminal de fábrica').click();
    await page.getByLabelText('Contraseña', { exact: true }).fill('wrong');
    await expect.element(button('Conectar y guardar')).toBeDisabled();
    await branchField().click();
    await page.getByRole('option', { name: 'Juriquilla' }).click();
    await button('Conectar y guardar').click();
    await button('Mover terminal a mi red').click();
    await sees('El terminal ya está en la red nueva, pero rechazó las credenciales');
    await expect.element(branchField()).toHaveTextContent('Juriquilla');
    await enterPassword(PASSWORD);
    await sees('Configurando el terminal');
    expect(accessControl.addDevice.mock.calls).toMatchObject([[{ ipAddress: TERMINAL_IP, branchId: 'b2' }]]);
  });

  // Enter is pressed with a valid password and must do nothing: the terminal would otherwise be
  // saved without a branch.
  test('is never left out because the branches could not be read', async () => {
    await pickByAddress({ unreadable: ['branches'] });
    await sees(/^No se pudieron leer las sucursales/);
    await enterPassword(PASSWORD);
    await expect.element(button('Conectar y guardar')).toBeDisabled();
    expect(accessControl.addDevice).not.toHaveBeenCalled();
  });
});

// Two obstacles follow each other on the same port: first no cable, then a declined administrator
// prompt. The decline arrives as a successful reply that carries ok false and cancelled, not as an
// error.
test('on a direct cable nothing is probed without a cable or after a declined prompt', async () => {
  accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ disconnectedNics: [UNPLUGGED_NIC] })));
  await choose('Con un cable directo');
  await button('Preparar y buscar').click();
  await sees('El cable de Ethernet 2 no está conectado');
  expect(button('Buscar terminal en ese cable').query()).toBeNull();

  accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ brokenNics: [BROKEN_NIC] })));
  await button('Volver a comprobar').click();
  // The old message has to go first, or the next click could still act on the state before the
  // recheck.
  await expect.element(page.getByText('El cable de Ethernet 2 no está conectado')).not.toBeInTheDocument();
  accessControl.setNicStaticIp.mockResolvedValue(okResult({ ok: false, cancelled: true, message: 'cancelada' }));
  await button('Preparar y buscar').click();
  await sees('Se canceló el permiso de administrador. Sin él');
  expect(accessControl.probeDevice).not.toHaveBeenCalled();
});

// Both adapters are without a connection, and one of them used to carry the internet. The step
// must not guess between them, because taking the wrong one would replace the settings that the
// internet needs.
test('while the line is down, the internet adapter is taken only when it is chosen, and can be given back', async () => {
  const internet = { ...BROKEN_NIC, interfaceAlias: 'Ethernet', hadGateway: true };
  const has = (adapters: Parameters<typeof profileOf>[0]) =>
    accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf(adapters)));
  has({ nics: [], brokenNics: [internet, BROKEN_NIC] });
  await choose('Con un cable directo');
  await expect.element(button('Preparar y buscar')).toHaveAttribute('aria-disabled', 'true');
  // The button is marked with aria-disabled and can still receive a click, so the test forces one
  // to prove that the handler refuses as well.
  await button('Preparar y buscar').click({ force: true });
  expect(accessControl.setNicStaticIp).not.toHaveBeenCalled();

  await page.getByRole('radio', { name: /por aquí llegaba el internet/ }).click();
  await sees('Si por ahí te llega el internet');
  await expect.element(page.getByText('No se toca tu conexión a internet')).not.toBeInTheDocument();
  // Preparing the adapter also changes the next profile that is read, as it would on a real
  // computer. Without that the step would still see an unprepared port.
  accessControl.setNicStaticIp.mockImplementation(async ({ interfaceAlias }) => {
    has({ nics: [{ ...TERMINAL_NIC, interfaceAlias, hadGateway: true }], brokenNics: [BROKEN_NIC] });
    return okResult({ ok: true });
  });
  await button('Preparar y buscar').click();
  await sees('El terminal no respondió');
  expect(accessControl.setNicStaticIp.mock.calls).toMatchObject([[{ interfaceAlias: 'Ethernet' }]]);

  accessControl.restoreNicDhcp.mockImplementation(async () => {
    has({ brokenNics: [BROKEN_NIC] });
    return okResult({ ok: true, removed: [] });
  });
  // Choosing another port must first return the internet adapter to automatic addressing, and only
  // then ask for the remaining one.
  await button('El cable llega a otro puerto').click();
  await sees('Falta preparar Ethernet 2');
  expect(accessControl.restoreNicDhcp).toHaveBeenCalledExactlyOnceWith('Ethernet');
});

// The port is already prepared, so no adapter call is expected. The first request ends without a
// lease and hints at the firewall, the second succeeds. Nothing is typed between the two clicks,
// so the second works only if the panel kept the password.
test('an address request that never arrives offers the firewall repair and keeps the typed password', async () => {
  accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ nics: [GYM_NIC, TERMINAL_NIC] })));
  accessControl.provisionTerminalIp
    .mockResolvedValueOnce(okResult({ outcome: 'lease-not-applied', message: 'No pidió', firewallSospechoso: true }))
    .mockResolvedValue(okResult({ outcome: 'leased-and-fixed', ipAddress: FACTORY, macAddress: 'aa-bb' }));
  await choose('Con un cable directo');
  await button('Buscar el terminal').click();
  await page.getByLabelText('Contraseña del terminal').fill(PASSWORD);
  await button('Darle dirección').click();
  await expect.element(button('Reparar firewall')).toBeVisible();

  // Set only now, because a terminal that answered from the start would have been found by the
  // search and never needed an address.
  answersAt = FACTORY;
  await button('Darle dirección').click();
  await enterPassword(PASSWORD);
  await sees('Configurando el terminal');
  expect(accessControl.addDevice.mock.calls).toMatchObject([
    [{ ipAddress: FACTORY, connectionMode: 'direct', macAddress: 'aa-bb', branchId: 'b1', password: PASSWORD }],
  ]);
});

describe('a terminal on a direct cable that was used elsewhere', () => {
  const USED = { respondedFrom: '10.0.0.5', subnetMask: '255.255.255.0', gateway: '10.0.0.10', mac: 'aa-bb' };
  // The address the computer is expected to take: in the terminal's network, but neither the
  // terminal's own .5 nor the gateway's .10.
  const joined = { ...TERMINAL_NIC, ipAddress: '10.0.0.11' };

  // The terminal is heard through SADP but can't be probed yet. Only the change of the port's
  // address makes it reachable, as it sets both the new profile and answersAt. Ends where the
  // panel names the address that it heard.
  async function hearIt(terminal: Partial<typeof USED> = {}, options?: ScreenOptions) {
    accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ nics: [GYM_NIC, TERMINAL_NIC] })));
    accessControl.sadpProbe.mockResolvedValue(okResult({ devices: [{ ...USED, ...terminal }] }));
    accessControl.setNicStaticIp.mockImplementation(async () => {
      accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ nics: [GYM_NIC, joined] })));
      answersAt = USED.respondedFrom;
      return okResult({ ok: true });
    });
    await choose('Con un cable directo', options);
    await button('Buscar el terminal').click();
    await sees(/responde en .*, no en 192.0.0.64/);
  }

  test("is reached once its port has an address in the terminal's network", async () => {
    await hearIt();
    // This single reply stands in front of the one from hearIt and changes neither the profile nor
    // answersAt, so the second click starts from the same state as the first.
    accessControl.setNicStaticIp.mockResolvedValueOnce(okResult({ ok: false, cancelled: true }));
    await button('Buscar terminal en ese cable').click();
    await sees('Se canceló el permiso de administrador. Sin él');
    await button('Buscar terminal en ese cable').click();
    await enterPassword(PASSWORD);
    await sees('Configurando el terminal');
    expect(accessControl.setNicStaticIp).toHaveBeenLastCalledWith({
      interfaceAlias: 'Ethernet 2',
      ipAddress: '10.0.0.11',
      subnetMask: '255.255.255.0',
    });
    // The terminals of the gym's network don't hear a question that is sent on this cable alone.
    expect(new Set(accessControl.sadpProbe.mock.calls.map(([, from]) => from))).toEqual(new Set(['192.0.0.10']));
    expect(accessControl.addDevice.mock.calls).toMatchObject([
      [{ ipAddress: '10.0.0.5', connectionMode: 'direct', macAddress: 'aa-bb' }],
    ]);
  });

  // The record has the factory address and the terminal answers at another, so what links them is
  // the hardware address, written AA:BB in one and aa-bb in the other. The match must ignore case
  // and separator. The result is an update of t9, not a second record.
  test('keeps its record and its branch if it is registered at its former address', async () => {
    const known = { id: 't9', name: 'Entrada', branchId: 'b2', ipAddress: FACTORY, port: 80, macAddress: 'AA:BB' };
    accessControl.listDevices.mockResolvedValue(okResult([{ ...known, connectionMode: 'direct' }]));
    await hearIt({}, { rows: TWO_BRANCHES });
    await button('Buscar terminal en ese cable').click();
    await sees('Se guarda como «Entrada», que ya está registrado');
    await expect.element(branchField()).toHaveTextContent('Juriquilla');
    await enterPassword(PASSWORD);
    await sees('Configurando el terminal');
    expect(accessControl.addDevice).not.toHaveBeenCalled();
    expect(accessControl.updateDevice.mock.calls).toMatchObject([['t9', { ipAddress: '10.0.0.5', branchId: 'b2' }]]);
  });

  // The second search finds the port already in the terminal's network, so it must not ask for
  // administrator permission again: one call in total.
  test('is found again by whoever goes back, with the port as it is', async () => {
    await hearIt();
    await button('Buscar terminal en ese cable').click();
    await button('Atrás').click();
    await button('Atrás').click();
    await button('Con un cable directo').click();
    await sees('Puerto listo (Ethernet 2)');
    await button('Buscar el terminal').click();
    await sees('Conectando con el terminal en 10.0.0.5');
    expect(accessControl.setNicStaticIp).toHaveBeenCalledOnce();
  });

  // In the first case the terminal belongs to the gym's network and needs the router, not a new
  // port address. In the second, changing the port would cut off a registered terminal that works
  // on it.
  test.each<[string, string, () => void, string]>([
    ["on the gym's network", '192.168.1.64', () => {}, 'Conéctalo al router'],
    [
      'while another terminal works on that port',
      USED.respondedFrom,
      () => {
        answersAt = '192.0.0.70';
        accessControl.listDevices.mockResolvedValue(okResult([{ ipAddress: answersAt, port: 80 }]));
      },
      'ya responde otro terminal (192.0.0.70)',
    ],
  ])('leaves the port alone %s', async (_, respondedFrom, prepare, text) => {
    // Runs inside the test, since beforeEach resets answersAt and creates the mocks only after the
    // table is built, and before hearIt, whose search already reads both.
    prepare();
    await hearIt({ respondedFrom });
    await button('Buscar terminal en ese cable').click();
    await sees(text);
    expect(accessControl.setNicStaticIp).not.toHaveBeenCalled();
  });
});

// The branch starts as Centro and must follow the replaced terminal to Juriquilla. The new unit
// takes over record t9. Its hardware address is not known here, so null is sent to clear the old
// one, which would still identify the broken unit.
test('a new terminal on a direct cable can take the place of a broken one', async () => {
  const broken = { id: 't9', name: 'Entrada', branchId: 'b2', ipAddress: '192.0.0.70', connectionMode: 'direct' };
  accessControl.listDevices.mockResolvedValue(okResult([broken]));
  accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ nics: [GYM_NIC, TERMINAL_NIC] })));
  answersAt = FACTORY;
  await choose('Con un cable directo', { rows: TWO_BRANCHES });
  await button('Buscar el terminal').click();
  await expect.element(branchField()).toHaveTextContent('Centro');
  await page.getByRole('combobox', { name: '¿Reemplaza a otro terminal?' }).click();
  await page.getByRole('option', { name: 'Sí, a Entrada' }).click();
  await expect.element(branchField()).toHaveTextContent('Juriquilla');
  await page.getByLabelText('Contraseña', { exact: true }).fill(PASSWORD);
  await button('Conectar y guardar').click();
  await sees('Configurando el terminal');
  expect(accessControl.addDevice).not.toHaveBeenCalled();
  expect(accessControl.updateDevice.mock.calls).toMatchObject([
    ['t9', { ipAddress: FACTORY, branchId: 'b2', password: PASSWORD, macAddress: null }],
  ]);
});

// The refused password leaves the form open for a second try. In the configuration the clock is
// set although the event host fails, so one failure doesn't hide the result of the other. The
// anchored pattern checks that the DEVICE_OFFLINE code is stripped from the message.
test('a refused password registers nothing, and a failed configuration keeps the test closed', async () => {
  accessControl.setEventHost.mockResolvedValue(
    errorResult('EVENT_HOST_ERROR', 'DEVICE_OFFLINE: El terminal no respondió'),
  );
  await pickByAddress();
  await enterPassword('wrong');
  await sees('rechazó las credenciales');
  expect(accessControl.addDevice).not.toHaveBeenCalled();

  await enterPassword(PASSWORD);
  await sees('Reloj sincronizado: listo');
  await sees(/^El terminal no respondió$/);
  await expect.element(button('Continuar')).toBeDisabled();
});

test('a terminal out of the box is activated first, on a cable as on the network', async () => {
  // Without an address and not activated, it can't be given an address either, so that offer must
  // stay away after both searches.
  const outOfTheBox = { respondedFrom: '0.0.0.0', activated: false };
  accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ nics: [GYM_NIC, TERMINAL_NIC] })));
  accessControl.sadpProbe.mockResolvedValue(okResult({ devices: [outOfTheBox] }));
  accessControl.discoverDevices.mockResolvedValue(okResult({ devices: [], terminalsWithoutIp: [outOfTheBox] }));
  await choose('Con un cable directo');
  for (const search of ['Buscar el terminal', 'Buscar terminal en ese cable']) {
    await button(search).click();
    await sees('todavía no está activado');
    expect(button('Darle dirección').query()).toBeNull();
  }

  // Now the terminal answers a probe. A missing deviceInfo alone would read as a wrong password;
  // neverActivated must lead to the advice to activate it instead.
  accessControl.probeDevice.mockResolvedValue(
    okResult({ isIsapiDevice: true, deviceInfo: undefined, neverActivated: true }),
  );
  await button('Buscar el terminal').click();
  await enterPassword(PASSWORD);
  await sees('Actívalo desde su pantalla');
});

test('a password that is refused after the move is asked again at the new address, without a second move', async () => {
  await moveFactoryTerminal('wrong');
  await sees('El terminal ya está en la red nueva, pero rechazó las credenciales');
  await enterPassword(PASSWORD);
  await sees('Configurando el terminal');
  // One move only, although the password was entered twice: after it the terminal no longer
  // answers at the factory address. The temporary address lets the computer reach the factory
  // network during the move.
  expect(accessControl.moveDeviceNetwork.mock.calls).toMatchObject([
    [{ currentIp: FACTORY, tempAccess: { interfaceAlias: 'Ethernet', tempIp: '192.0.0.250' } }],
  ]);
  expect(accessControl.addDevice.mock.calls).toMatchObject([[{ ipAddress: TERMINAL_IP, connectionMode: 'lan' }]]);
});

// The failure comes after the move, so the retry may repeat the registration but not the move.
test('a registration that fails after the move is shown and can be tried again', async () => {
  accessControl.addDevice.mockResolvedValueOnce(errorResult('DB_ERROR', 'Disco lleno'));
  await moveFactoryTerminal(PASSWORD);
  await sees('Disco lleno');
  await button('Reintentar').click();
  await sees('Configurando el terminal');
  expect(accessControl.moveDeviceNetwork).toHaveBeenCalledOnce();
});

describe('in a gym that already has a terminal', () => {
  const SIDE_DOOR = { name: 'Lateral', branchId: 'b2', ipAddress: TERMINAL_IP, port: 80 };
  // Runs after the outer beforeEach, so the mocks exist. The void matters: Vitest treats a
  // function returned from beforeEach as a cleanup, and mockResolvedValue returns the mock, which
  // is a function.
  beforeEach(() => void accessControl.listDevices.mockResolvedValue(okResult([SIDE_DOOR])));

  // The registered terminal does answer on the gym's network, so the searches can come across it.
  // Offering it here would set up the wrong one.
  test('that one is not taken for the terminal on the direct cable', async () => {
    answersAt = TERMINAL_IP;
    accessControl.getHostNetworkProfile.mockResolvedValue(okResult(profileOf({ nics: [GYM_NIC, TERMINAL_NIC] })));
    await choose('Con un cable directo');
    await button('Buscar el terminal').click();
    await sees('puede que no tenga dirección de red');
    await button('Buscar terminal en ese cable').click();
    await sees('No se encontró ningún terminal en ese cable');
    expect(button('Usar este').query()).toBeNull();
  });

  // The suggested free address is the one that the registered terminal has, so the step must check
  // the suggestion against the records before it moves anything.
  test('a new one is not moved to its address, where it would replace its record', async () => {
    await moveFactoryTerminal(PASSWORD);
    await sees('Esa IP ya está asignada a otro terminal registrado.');
    expect(accessControl.moveDeviceNetwork).not.toHaveBeenCalled();
  });

  test('setting it up again keeps its name and its branch', async () => {
    await pickByAddress({ rows: TWO_BRANCHES });
    await expect.element(branchField()).toHaveTextContent('Juriquilla');
    await enterPassword(PASSWORD);
    await sees('Configurando el terminal');
    expect(accessControl.addDevice.mock.calls).toMatchObject([[SIDE_DOOR]]);
  });
});

async function startLiveTest() {
  await pickByAddress();
  await enterPassword(PASSWORD);
  await expect.element(button('Continuar')).toBeEnabled();
  // Only the interval functions and Date are replaced. setTimeout stays real, because waiting for
  // elements depends on it. The switch comes right before the click so that the live test starts
  // on the fake clock.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  await button('Continuar').click();
  await sees('Esperando un acceso');
}

test('a computer whose port for the events is taken blames neither the terminal nor the firewall', async () => {
  accessControl.getEventServerStatus.mockResolvedValue(okResult({ isRunning: false }));
  await startLiveTest();
  vi.advanceTimersByTime(60_000);
  await sees('Otro programa está usando el puerto 8081');
  expect(page.getByText('firewall').query()).toBeNull();
});

test('the live test explains a timeout, and a retry still counts from the first start', async () => {
  // The watch lasted 59,600 ms, which the text rounds to 60 s. Only the first attempt gets this
  // report; later ones get null.
  const link = { nicAlias: 'Ethernet', transitions: 1, durationMs: 59_600, upPercent: 98.3, longestDownMs: 400 };
  accessControl.stopLinkWatch.mockResolvedValueOnce(okResult(link));
  await startLiveTest();

  // An event 150 s late happened before the test began, so it doesn't count as the awaited access.
  // It does explain the timeout: 2.5 minutes are shown as 3.
  bridge.push('access-control:raw-event', fingerEvent({ backlogMs: 150_000 }));
  vi.advanceTimersByTime(60_000);
  await sees('El terminal iba 3 min atrasado');
  await sees('La tarjeta Ethernet perdió la conexión 1 vez en 60 s (estuvo disponible el 98.3 % del tiempo).');
  expect(bridge.isListening('access-control:raw-event')).toBe(false);

  await button('Reintentar prueba').click();
  // The clock stands 60 s after the first start, so an event 40 s late happened 20 s into the
  // first attempt. It counts although it is older than the retry, but the delay still keeps the
  // terminal from being finished.
  bridge.push('access-control:raw-event', fingerEvent({ backlogMs: 40_000 }));
  await sees('El acceso llegó con 40 s de retraso');
  await expect.element(button('Finalizar terminal')).toBeDisabled();

  await button('Volver a probar').click();
  bridge.push('access-control:raw-event', fingerEvent());
  await expect.element(button('Finalizar terminal')).toBeEnabled();
  await sees('Las huellas se registran de nuevo en él');
  expect(button('Configurar después').query()).toBeNull();
  // One for each of the three attempts: the timeout, the late access and the prompt one.
  expect(accessControl.stopLinkWatch).toHaveBeenCalledTimes(3);
});
