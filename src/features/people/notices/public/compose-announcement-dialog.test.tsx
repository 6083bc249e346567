/*
 * Renders the compose dialog in a browser against a fake server and a local replica, and checks by
 * which channel a notice leaves, with what text, and what stops it. Tests go through one helper
 * that mounts the dialog for the same linked member, waits until it is ready and hands back the
 * recorded requests, chats and close calls. The groups cover the member app switched off, the app
 * switched on, the templates and the placeholders. The fake clock, the app switch and the recent
 * sends are shared state, so the setup before each test has to run first.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText } from '@/common/testing/screen-actions';
import { openTestReplica } from '@/common/testing/test-replica';
import type { TestRows } from '@/common/testing/test-rows';
import { factoryOverrideId } from '../templates/factory-overrides';
import {
  audience,
  PREVIEW,
  recentSends,
  SEND,
  setGymTime,
  startNoticeTest,
  turnOnMemberApp,
} from '../testing/notice-setup';
import { ComposeAnnouncementDialog, type ComposeAnnouncementDialogProps } from './compose-announcement-dialog';

beforeEach(startNoticeTest);

type Props = Partial<ComposeAnnouncementDialogProps>;
type Options = ScreenOptions & { answers?: Parameters<typeof installFakeServer>[0] };

/**
 * Spread before a test's own props, so a test names just what differs. By default both channels
 * are possible: the app is linked and there is a phone.
 */
const ANA = { memberId: 'm1', userId: 'ana', displayName: 'Ana Ruiz', phone: '(442) 111 2233', canSendToNubo: true };
/**
 * Opens with a template whose text is ready to send, for tests that are about the channel and not
 * about typing.
 */
const CALL = { initialTemplateId: 'seed-pasa-a-recepcion' };

const [title, body] = [page.getByLabelText('Título'), page.getByLabelText('Mensaje')];
/**
 * The exact match is needed because names otherwise match in part and without regard to case:
 * "Plantilla" would also find "Filtrar plantillas por rol".
 */
const select = (name: string) => page.getByRole('combobox', { name, exact: true });
const roleFilter = select('Filtrar plantillas por rol');
const expectChannel = (channel: string) => expect.element(button(channel)).toHaveAttribute('aria-pressed', 'true');

/**
 * The options are on the page only after the click. Their names match in part, so "Revisa los
 * baños" would also find "Operación · Revisa los baños".
 */
async function choose(field: typeof title, option: string) {
  await field.click();
  await page.getByRole('option', { name: option }).click();
}

/**
 * Answers given by a test come after the defaults and replace them by request name; the remaining
 * options go on to the screen renderer.
 */
async function open(props: Props = {}, { answers, ...options }: Options = {}) {
  const requests = installFakeServer({
    [PREVIEW]: () => audience(['ana']),
    [SEND]: () => ({ delivered: 1 }),
    ...answers,
  });
  // Keeps real tabs from opening, and its recorded calls are what chats() reads.
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  const onOpenChange = vi.fn();
  const dialog = (changes?: Props) => (
    <ComposeAnnouncementDialog open onOpenChange={onOpenChange} {...ANA} {...props} {...changes} />
  );
  const screen = await renderScreen(dialog(), options);
  // The title has autofocus, so its focus shows that the form is mounted and that keys will reach
  // it.
  await expect.element(title).toHaveFocus();
  return {
    ...screen,
    requests,
    onOpenChange,
    // Changes do not add up: each call starts again from the defaults and the props first given to
    // open, so a test must repeat an earlier change that is to stay.
    change: (changes: Props) => screen.rerender(dialog(changes)),
    sends: () => requests.filter(({ name }) => name === SEND).map((request) => request.body),
    // Decoded, so that expectations can hold plain text with spaces, accents and line breaks.
    chats: () => opened.mock.calls.map(([address]) => decodeURIComponent(String(address))),
  };
}

describe('with the member app switched off', () => {
  test('a linked member is written to by WhatsApp, and the server hears nothing', async () => {
    const { requests, chats, onOpenChange } = await open();
    await expectChannel('En WhatsApp');
    await expectText('Por Nubo no se puede: disponible cuando el API esté listo.');
    await body.fill('Te espera {{gimnasio}}');
    // The title is filled last to leave the focus there: Enter submits from a one-line input, but
    // would add a line in the message.
    await title.fill('Hola {{nombre}}');
    await expect.element(button('Enviar por Nubo')).toHaveAccessibleDescription('Disponible cuando el API esté listo');
    await userEvent.keyboard('{Enter}');
    // The address has the ten digits of "(442) 111 2233" with 52 in front, and the text is the
    // title, a blank line and the body, with the placeholders filled.
    expect(chats()).toEqual([expect.stringContaining('/524421112233?text=Hola Ana\n\nTe espera Gimnasio Ánimo')]);
    // The requests are empty altogether: with the app off the audience is asked for no one, so not
    // even the preview goes out.
    expect([recentSends(), requests, onOpenChange.mock.calls]).toEqual([['ana whatsapp'], [], [[false]]]);
  });

  test('without a phone nothing can be sent', async () => {
    // A contact such as " N/A " counts as no phone. The app then becomes the main channel although
    // it is off, so Enter meets a disabled button and nothing leaves.
    const { requests } = await open({ ...CALL, phone: ' N/A ' });
    await expectText('Así lo verá Ana');
    await expectText('El envío por Nubo aún no está disponible');
    await expectText('Por WhatsApp no se puede: no tiene teléfono registrado.');
    await userEvent.keyboard('{Enter}');
    for (const name of ['WhatsApp', 'Enviar por Nubo']) await expect.element(button(name)).toBeDisabled();
    expect(requests).toEqual([]);
  });

  test('in "Ver como" no chat opens, nothing is recorded and the dialog stays', async () => {
    const { chats, onOpenChange } = await open(CALL);
    setPreviewLabel('Caja');
    // The label lives outside the rendered screen and would carry over into the next test.
    onTestFinished(() => setPreviewLabel(null));
    await button('WhatsApp').click();
    // The dialog records the send and closes only when opening the chat reports success, so a
    // refused chat must leave both lists empty.
    expect([chats(), recentSends(), onOpenChange.mock.calls]).toEqual([[], [], []]);
  });
});

describe('with the member app switched on', () => {
  // Runs after the file-wide setup, since outer hooks come first; the switch is therefore set on a
  // fresh start.
  beforeEach(turnOnMemberApp);

  test('a refused notice keeps its text and is sent again as the same notice', async () => {
    // Taken one per request: the first send is refused, the second delivered.
    const replies = [refusal(409, 'No'), { delivered: 1 }];
    const { sends, onOpenChange } = await open({}, { answers: { [SEND]: () => replies.shift() } });
    await expectText('Ana tiene Nubo vinculado');
    await title.fill('Hola {{nombre}} ');
    await body.fill('{{nombreCompleto}}');
    await button('Enviar por Nubo').click();
    await expectText('Este socio ya no tiene Nubo vinculado.');
    expect([recentSends(), onOpenChange.mock.calls]).toEqual([[], []]);

    // Puts the focus back into the title, from where Enter submits the form again.
    await title.click();
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => onOpenChange.mock.calls).toEqual([[false]]);
    // The id is read from the first send and expected in both, so a retry under a new id would
    // fail here. The title keeps its trailing space, as this dialog sends the filled text
    // untrimmed.
    const notice = { announcementId: sends()[0].announcementId, audience: 'member', userIds: ['ana'] };
    expect(sends()).toEqual(Array(2).fill({ ...notice, title: 'Hola Ana ', body: 'Ana Ruiz' }));
    expect(recentSends()).toEqual(['ana nubo']);
  });

  test('a late answer does not close the next opening, which starts empty', async () => {
    // Replaced by the resolver of the pending request once the send arrives, which lets the test
    // choose when the server answers.
    let answer = (_: unknown) => {};
    const { change, onOpenChange } = await open(
      {},
      { answers: { [SEND]: () => new Promise((resolve) => (answer = resolve)) } },
    );
    await choose(select('Plantilla'), 'Pasa a recepción');
    await button('Enviar por Nubo').click();
    await expect.element(button('Enviando…')).toBeDisabled();
    await change({ open: false });
    await change({ open: true });
    // The answer belongs to the form of the first opening. Its toast still appears, but its close
    // callback must not reach the dialog that is open now.
    answer({ delivered: 1 });
    await expectText('Aviso enviado');
    await title.click();
    await expect.element(title).toHaveValue('');
    expect(onOpenChange).not.toHaveBeenCalled();
  });

  test('a used-up quota says when it frees and leaves WhatsApp', async () => {
    // 15:00 UTC is 09:00 at the gym, on the day after the test's clock, hence "mañana a las 09:00"
    // below.
    const usedUp = audience([], { skipped: { QUOTA_EXHAUSTED: 1 }, quotaResetsAt: '2026-08-11T15:00:00Z' });
    await open(CALL, { answers: { [PREVIEW]: () => usedUp } });
    await expectText('Podrás volver a avisarle mañana a las 09:00. WhatsApp sigue disponible.');
    await expect.element(button('WhatsApp')).toBeEnabled();
    await expect.element(button('Enviar por Nubo')).toBeDisabled();
  });

  test("the gym's window holds at the moment of sending, and is followed live", async () => {
    setGymTime('20:59');
    // The preview fails on purpose: a failed quota check must not block the app, so the button is
    // expected to be enabled.
    const { sends, replica } = await open(CALL, { answers: { [PREVIEW]: () => refusal(500, 'Caído') } });
    await expect.element(button('Enviar por Nubo')).toBeEnabled();
    // The end of the window is exclusive: 20:59 may still send, 21:00 may not. The button was
    // enabled at 20:59, so the refusal has to come from a check made when Enter is pressed.
    setGymTime('21:00');
    await userEvent.keyboard('{Enter}');
    await expectText('Son las 21:00 en el gimnasio.');
    expect(sends()).toEqual([]);

    await replica.sync({ gymConfigurations: [{ announcement_window_start: 6, announcement_window_end: 20 }] });
    await expect.element(button('Enviar por Nubo')).toBeDisabled();
    // The panel explains the app's obstacle while WhatsApp is the selected channel, so the channel
    // is switched before reading the new hours.
    await button('En WhatsApp').click();
    await expect.element(page.getByText(/^Por Nubo no se puede: son las .* de 6:00 a 20:00\.$/)).toBeVisible();
  });

  test('the channel is decided once, when the recipient is known', async () => {
    // While the recipient is pending no default is decided. Then a phone without a link gives
    // WhatsApp, and that decision must hold even when the last change reports a link, which would
    // favour the app.
    const { change } = await open({ destinatarioPendiente: true, canSendToNubo: false });
    await expectText('Comprobando el vínculo…');
    await change({ destinatarioPendiente: false });
    await expectChannel('En WhatsApp');
    await expectText('Por Nubo no se puede: este socio no tiene Nubo vinculado.');
    await change({ destinatarioPendiente: false, vinculoDesconocido: true });
    await expectText('Por Nubo no se puede: no se pudo comprobar si tiene Nubo vinculado.');
    await change({ destinatarioPendiente: false, canSendToNubo: true });
    await expectChannel('En WhatsApp');
  });

  test('a channel chosen meanwhile stays', async () => {
    const { change } = await open({ destinatarioPendiente: true });
    // An explicit choice outranks the default. Ana is linked, so without this click the app would
    // be selected once the lookup ends.
    await button('En WhatsApp').click();
    await expectText('Buscando su teléfono…');
    await change({ destinatarioPendiente: false });
    await expectText('Tiene WhatsApp: (442) 111 2233');
  });

  test("without the caller's right the dialog says so, and Enter uses WhatsApp", async () => {
    // The grants leave out the right named by the caller, so holding other member rights must not
    // be enough. WhatsApp then becomes the submit button, which is why Enter opens one chat.
    const grants = { members: 'on', 'members.notify_many': 'on' } as const;
    const { sends, chats } = await open({ ...CALL, envioNuboAccess: 'members.detail.notify' }, { grants });
    await expectText('Así lo verá Ana');
    await expectText('No tienes permiso para enviar por Nubo');
    await userEvent.keyboard('{Enter}');
    // The app's button must be absent, not merely disabled; query() gives null for that without
    // waiting.
    expect([button('Enviar por Nubo').query(), sends(), chats().length]).toEqual([null, [], 1]);
  });
});

describe('templates', () => {
  const cleaner: TestRows = {
    employees: [{ user_id: 'ana', position: 'Personal de limpieza' }],
    roles: [{ key: 'rol_7', name: 'Limpieza', is_active: true }],
  };

  test("an initial factory template opens with the gym's text and leaves the role filter alone", async () => {
    // The gym's version of a factory template is found by an id derived from the gym and the
    // factory id, so the row must carry exactly this id.
    const id = await factoryOverrideId('g1', 'seed-cumpleanos');
    // The cleaner rows are included so that the filter would have a role to start at; with an
    // initial template it must still show all roles.
    const rows = { ...cleaner, announcementTemplates: [{ id, title: 'Felicidades', body: 'Te toca pastel' }] };
    await open({ initialTemplateId: 'seed-cumpleanos' }, { rows });
    await expect.element(body).toHaveValue('Te toca pastel');
    await expect.element(roleFilter).toHaveTextContent('Todos los roles');
  });

  test("the role filter starts at the recipient's role, and the chosen template outlives a change of it", async () => {
    await open({}, { rows: cleaner });
    await expect.element(roleFilter).toHaveTextContent('Limpieza 3');
    await choose(select('Plantilla'), 'Operación · Revisa los baños');
    await choose(roleFilter, 'Socio');
    await expect.element(select('Plantilla')).toHaveTextContent('Revisa los baños');
    await expect.element(title).toHaveValue('Revisa los baños');
  });

  test('what the user did before the reads answered is not replaced', async () => {
    const replica = await openTestReplica(cleaner);
    // Holds back the replica's answers until resume(), so the typing and the choice of role happen
    // first.
    const resume = replica.holdReads();
    await open(CALL, { replica });
    await title.fill('Mi título');
    await choose(roleFilter, 'Entrenador');
    resume();
    await select('Plantilla').click();
    // Waits for an option to show before looking at the fields, so that the late reads have had
    // their chance to overwrite them.
    await expect.element(page.getByRole('option', { name: 'Junta de equipo' })).toBeVisible();
    await expect.element(title).toHaveValue('Mi título');
    await expect.element(roleFilter).toHaveTextContent('Entrenador');
  });
});

describe('placeholders', () => {
  test('a notice waits for its typed values, and is measured once they are filled in', async () => {
    await open();
    // With 39 letters, "miércoles 12" adds 12 and makes 51, one over the limit of 50, while
    // "martes 11" adds 9 and makes 48. The raw text is also 48 long, so only measuring the filled
    // text catches the excess.
    await title.fill(`${'a'.repeat(39)}{{Fecha}}`);
    await body.fill('Hasta las {{horaFin}}, {{nombres}}');
    await expectText('Falta resolver: fecha, hora de fin, {{nombres}}.');
    await expect.element(button('WhatsApp')).toBeDisabled();
    // {{nombres}} is no known placeholder and gets no input to type into, so the only way on is to
    // remove it from the text.
    await body.fill('Hasta las {{horaFin}}');
    await page.getByLabelText('hora de fin').fill('6 p. m.');
    await page.getByLabelText('fecha').fill('miércoles 12');
    await expectText('51/50');
    await expect.element(button('WhatsApp')).toBeDisabled();
    await page.getByLabelText('fecha').fill('martes 11');
    await expect.element(button('WhatsApp')).toBeEnabled();
  });

  const RETURN = { initialTemplateId: 'seed-devolver-equipo' };
  // Gives Ana one active loan per id, and always a returned "Cuerda" that must not count. Only
  // "Toalla" and "Cuerda" have item rows, so any other id is a loan whose name is not known yet.
  const loansOf = (...itemIds: string[]): TestRows => ({
    loanItems: ['Toalla', 'Cuerda'].map((name) => ({ id: name, name })),
    memberLoans: [
      ...itemIds.map((loan_item_id) => ({ user_id: 'ana', loan_item_id, status: 'ACTIVE' as const })),
      { user_id: 'ana', loan_item_id: 'Cuerda', status: 'RETURNED' },
    ],
  });

  // The first case also has an active "Toalla" loan, to show that the caller's item wins. In the
  // second, a loan without a name does not stop the named one from being taken.
  test.each<[string, Props, ScreenOptions, string]>([
    ['the caller', { articulo: 'Liga' }, { rows: loansOf('Toalla') }, 'lo que te prestamos: Liga.'],
    ['the only named loan', {}, { rows: loansOf('Toalla', 'unsynced') }, 'lo que te prestamos: Toalla.'],
    ['no loan', {}, { rows: loansOf() }, 'Este socio no tiene préstamos activos'],
    ['an unsynced item', {}, { rows: loansOf('unsynced') }, '(aún no termina de sincronizar)'],
    ['unreadable loans', {}, { unreadable: ['memberLoans'] }, 'No se pudieron leer los préstamos de este socio'],
  ])('the lent item from %s', async (_, props, options, text) => {
    await open({ ...RETURN, ...props }, options);
    await expectText(text);
  });

  // Two named loans leave no obvious choice, so the placeholder stays unresolved until the user
  // picks one.
  test('of two loans none is taken until one is chosen', async () => {
    await open(RETURN, { rows: loansOf('Toalla', 'Cuerda') });
    const lentItem = page.getByRole('combobox', { name: 'Artículo prestado' });
    await expect.element(lentItem).toHaveTextContent('Elige el artículo');
    await expectText('Falta resolver: artículo prestado.');
    await choose(lentItem, 'Cuerda');
    await expectText('lo que te prestamos: Cuerda.');
  });
});
