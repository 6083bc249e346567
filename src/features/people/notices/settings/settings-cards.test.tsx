/*
 * Renders the three notice settings cards in a browser, over a replica filled with rows and, where
 * a test saves, a fake server. The tests change fields as a user would, then check the button, the
 * texts and the body of the last request. Several leave out the sync after a save, so what the
 * card shows next can only come from the server's answer. The last two cover when saving must stay
 * closed: before the first sync and without the right.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, lostAnswer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { expectText } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { AvisosAutomaticosCard } from '../public/avisos-automaticos-card';
import { CorreoASociosCard } from '../public/correo-a-socios-card';
import { VentanaDeAvisosCard } from '../public/ventana-de-avisos-card';

const WINDOW = 'PATCH /gym-announcements/window';
const EMAIL = 'PATCH /gym-announcements/email-reply';
/**
 * It has no closing hour and no switch value for replies, so the cards also have to cope with
 * missing columns.
 */
const SETTINGS = { id: 'c1', announcement_window_start: 9, member_email_reply_to: 'hola@animo.example' };
const rows = { gymConfigurations: [SETTINGS] };

const save = page.getByRole('button', { name: 'Guardar' });
const hours = (name: string) => page.getByRole('combobox', { name });
const address = page.getByLabelText('Las respuestas llegan a');

async function choose(name: string, hour: string) {
  await hours(name).click();
  await page.getByRole('option', { name: hour }).click();
}

test('a window is saved once it is valid and changed, and counts as stored before its row arrives', async () => {
  // Kept in a variable because the test swaps the answer later: the first save fails, the second
  // succeeds.
  const answers: Parameters<typeof installFakeServer>[0] = { [WINDOW]: lostAnswer };
  const requests = installFakeServer(answers);
  await renderScreen(<VentanaDeAvisosCard />, { rows });
  await expect.element(hours('Desde')).toHaveTextContent('09:00');
  await expect.element(save).toBeDisabled();
  // Opening is 9, so a closing hour of 9 leaves an empty window and is refused.
  await choose('Hasta', '09:00');
  await expectText('La hora de cierre tiene que ser posterior a la de apertura.');
  await expect.element(save).toBeDisabled();
  // The closing hour itself is outside the window: with 10:00 the last minute is 09:59.
  await choose('Hasta', '10:00');
  await expectText('con las 10:00 configuradas, el último aviso sale a las 09:59.');
  await choose('Hasta', '24:00');
  await save.click();
  await expectText('Sin conexión. No se pudo guardar el horario de avisos.');

  // Echoes the body as the server's answer. No row is synced afterwards, so the disabled button
  // below shows that the answer alone counts as stored.
  answers[WINDOW] = ({ body }) => body;
  await save.click();
  await expectText('Ventana de avisos actualizada');
  // Only the closing hour was touched, yet the stored 9 goes along: both bounds are saved
  // together.
  expect(requests.at(-1)!.body).toEqual({ start: 9, end: 24 });
  await expect.element(save).toBeDisabled();
  await expect.element(hours('Hasta')).toHaveTextContent('24:00');
});

test("another desk's window replaces a half-made change; another setting's change does not", async () => {
  const { replica } = await renderScreen(<VentanaDeAvisosCard />, { rows });
  await expect.element(hours('Desde')).toHaveTextContent('09:00');
  await choose('Desde', '06:00');
  // A change in the same row but in another column must leave the unsaved 06:00 alone.
  await replica.sync({ gymConfigurations: [{ id: 'c1', terminal_retention_days: 30 }] });
  await expect.element(hours('Desde')).toHaveTextContent('06:00');
  // Only the closing hour arrives, but the whole draft is dropped: the opening hour returns from
  // 06:00 to the stored 9.
  await replica.sync({ gymConfigurations: [{ id: 'c1', announcement_window_end: 22 }] });
  await expect.element(hours('Desde')).toHaveTextContent('09:00');
});

test('the address is checked, saved in lower case, kept while replies are off, and can be cleared', async () => {
  const requests = installFakeServer({ [EMAIL]: ({ body }) => body });
  await renderScreen(<CorreoASociosCard />, { rows: { ...rows, gyms: [{ id: 'g1', email: 'gym@animo.example' }] } });
  await expect.element(address).toHaveValue('hola@animo.example');
  // Differs from the stored address only in case, so it doesn't count as a change.
  await address.fill('HOLA@animo.example');
  await expect.element(save).toBeDisabled();
  // Replies were off. Once they are on, an empty address is a mistake too, not only a malformed
  // one.
  await page.getByRole('switch').click();
  for (const [typed, problem] of [
    ['hola@', 'No es un correo válido.'],
    ['', 'Escribe el correo al que llegan las respuestas.'],
  ] as const) {
    await address.fill(typed);
    await expectText(problem);
    await expect.element(save).toBeDisabled();
  }

  // Saves with Enter from the address field, so the form's own submit is tested instead of the
  // button. The request is polled for because it goes out after the key press, and the field must
  // be usable again before the next step types in it.
  const saveAs = async (body: object) => {
    await address.click();
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => requests.at(-1)?.body).toEqual(body);
    await expect.element(save).toBeDisabled();
    await expect.element(address).toBeEnabled();
  };
  // The spaces around it and the capitals must be gone both in the request and in the field.
  await address.fill(' Dudas@Animo.example ');
  await saveAs({ enabled: true, email: 'dudas@animo.example' });
  await expect.element(address).toHaveValue('dudas@animo.example');
  // Turning replies off still sends the address, so it is there when they are turned on again.
  await page.getByRole('switch').click();
  await saveAs({ enabled: false, email: 'dudas@animo.example' });
  await address.clear();
  // With replies off an empty address is allowed and no email is sent. The field then shows the
  // gym's own address as its placeholder.
  await saveAs({ enabled: false });
  await expect.element(address).toHaveAttribute('placeholder', 'gym@animo.example');
});

const AUTOMATIC = 'PATCH /gym-announcements/automatic-notices';
const automaticSwitch = (name: string) => page.getByRole('switch', { name });

test('both automatic notices are saved together, and count as stored before their row arrives', async () => {
  // The partner accepts the reminder but not the greeting, which brings up the notice about
  // partial support checked below.
  const partner = { connected: true, acceptsRenewalReminder: true, acceptsBirthdayGreeting: false };
  const answers: Parameters<typeof installFakeServer>[0] = {
    'GET /gym-announcements/automatic-notices': () => ({ partner }),
    [AUTOMATIC]: lostAnswer,
  };
  const requests = installFakeServer(answers);
  const { container } = await renderScreen(<AvisosAutomaticosCard />, {
    rows: { gymConfigurations: [{ id: 'c1', birthday_greeting_enabled: false }] },
  });
  await expectText('Tu Nubo todavía no confirma que admite este aviso');
  expect(container.querySelector('[data-disponibilidad=parcial]')).not.toBeNull();
  await expect.element(automaticSwitch('Felicitación de cumpleaños')).not.toBeChecked();
  await expect.element(save).toBeDisabled();
  // The row holds no value for the reminder and its switch starts on, so one click turns it off,
  // as the request shows.
  await automaticSwitch('Recordatorio de vencimiento').click();
  await save.click();
  await expectText('Sin conexión. No se pudo guardar los avisos automáticos.');
  answers[AUTOMATIC] = ({ body }) => body;
  await save.click();
  await expectText('Avisos automáticos actualizados');
  expect(requests.at(-1)!.body).toEqual({ membershipReminder: false, birthdayGreeting: false });
  await expect.element(save).toBeDisabled();
  await expect.element(automaticSwitch('Recordatorio de vencimiento')).not.toBeChecked();
});

test('nothing is saved over settings that this computer has not received yet', async () => {
  installFakeServer({});
  const replica = await replicaWithStatus({ hasSynced: false, connected: true });
  await renderScreen(
    [
      <VentanaDeAvisosCard key="window" />,
      <CorreoASociosCard key="email" />,
      <AvisosAutomaticosCard key="automatic" />,
    ],
    { replica },
  );
  // Each card needs a change first: the waiting text appears only when there is something to save.
  await choose('Desde', '06:00');
  await address.fill('hola@animo.example');
  await automaticSwitch('Felicitación de cumpleaños').click();
  const waiting = page.getByText('Podrás guardar cuando esta computadora haya recibido los ajustes del gimnasio.');
  // One text for each of the three cards.
  await expect.poll(() => waiting.elements().length).toBe(3);
  for (const button of save.all()) await expect.element(button).toBeDisabled();
});

test('without the right nothing can be saved', async () => {
  const cards = [
    <VentanaDeAvisosCard key="window" />,
    <CorreoASociosCard key="email" />,
    <AvisosAutomaticosCard key="automatic" />,
  ];
  // The grant is for the parent right only. The cards ask for 'settings.integrations.notices',
  // which this must not open.
  await renderScreen(cards, { rows, grants: { 'settings.integrations': 'on' } });
  await expect.element(address).toBeDisabled();
  for (const control of page.getByRole('switch').all()) await expect.element(control).toBeDisabled();
  // The button is absent, not disabled; query gives null for that where other lookups would fail.
  expect(save.query()).toBeNull();
});
