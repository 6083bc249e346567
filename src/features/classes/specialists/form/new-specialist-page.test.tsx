/*
 * Drives the specialist page in a browser against a fake server, and checks which writes each
 * press of the save button sends. A test installs its answers with serve, opens the page with or
 * without stored rows, edits through the visible fields and then reads the recorded requests. The
 * first three tests register somebody and follow what a second press does after refusals and lost
 * answers. The others edit a stored specialist, where only differences may be sent. The answers
 * object is shared with the installed server, so some tests add to it between presses.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText, field, press, retryRead } from '@/common/testing/screen-actions';
import { NewSpecialistPage } from './new-specialist-page';

/**
 * The answer to the email and phone checks when neither belongs to anybody yet, so that the form
 * goes on to register a new person.
 */
const NOBODY = { exists: false, user: null, isEmployee: false };

type Answers = Parameters<typeof installFakeServer>[0];

/**
 * The given answers are spread last and so win over the defaults. The returned object is the very
 * one the fake server was given: tests that put further answers into it later depend on that. The
 * default paths must match what fill types, in encoded form: '4420000000' is asked for as "(442)
 * 000 0000", with %20 for each space.
 */
function serve(answers: Answers) {
  const all: Answers = {
    'GET /permissions/roles': () => ({ data: [] }),
    'GET /users/check-email/rosa%40x.mx': () => NOBODY,
    'GET /users/check-phone/(442)%20000%200000': () => NOBODY,
    ...answers,
  };
  return { answers: all, requests: installFakeServer(all) };
}

/**
 * Without an id the page registers somebody; with one it edits, and the options then supply the
 * stored rows.
 */
const open = (id?: string, options: ScreenOptions = {}) => renderScreen(<NewSpecialistPage id={id} />, options);

/**
 * Fills in what a new specialist lacks. Services and working days are left alone, because the
 * blank form already brings some: the first test sees four services created without adding one.
 */
async function fill() {
  await page.getByLabelText(/^Correo Electrónico/).fill('rosa@x.mx');
  await page.getByLabelText(/^Teléfono \*/).fill('4420000000');
  await field('Nombre *').fill('Rosa');
  await field('Apellidos *').fill('Mar');
  await page.getByRole('combobox', { name: /^Especialidad Principal/ }).click();
  await page.getByRole('option', { name: 'Nutriólogo' }).click();
  await page.getByLabelText(/^Número de Cédula/).fill('1234');
}

/**
 * Waits for the button first, since the form ignores a press while it is still saving or while
 * something blocks it. When editing, the label is different and has to be passed.
 */
async function save(name = 'Registrar Especialista') {
  await expect.element(button(name)).toBeEnabled();
  await press(button(name));
}

/**
 * Ids are random, so the first one in each request name is replaced by "id" to make names
 * comparable. The pattern takes 8 hex digits, a hyphen and 27 more characters, 36 in all. Short
 * ids such as 's1' stay as they are.
 */
const names = (requests: ReturnType<typeof installFakeServer>) =>
  writesOf(requests).map(({ name }) => name.replace(/[0-9a-f]{8}-[0-9a-f-]{27}/, 'id'));

test('after a partial save the next press sends only what is missing and what has changed', async () => {
  // While this is set, services of 30 minutes are refused and the others are created, which gives
  // a save that succeeds in part.
  let isDown = true;
  const { requests } = serve({
    'POST /specialists': ({ body }) => ({ id: body.id }),
    'POST /specialist-services': ({ body }) =>
      isDown && body.duration === 30 ? refusal(503, 'Mantenimiento') : { id: body.id },
  });
  const { history } = await open();
  await fill();
  await save();
  await expectText('El especialista quedó registrado, pero faltan servicios');
  await expectText('Servicio «Consulta General» creado');
  await expectText('No se pudo crear «Consulta de Seguimiento»: (HTTP 503) Mantenimiento');
  const create = 'POST /specialist-services';
  // The specialist goes first, then the services. One refusal does not keep the others from being
  // sent: all four are tried.
  expect(names(requests)).toEqual(['POST /specialists', create, create, create, create]);
  expect(requests.find(({ name }) => name === 'POST /specialists')!.body).toMatchObject({
    firstName: 'Rosa',
    email: 'rosa@x.mx',
    specialty: 'nutriologo',
    slotDuration: 30,
  });

  isDown = false;
  // The page makes the ids itself and sends them in the body, so the addresses of the later PATCH
  // and DELETE can be known here in advance.
  const id = requests.find(({ name }) => name === 'POST /specialists')!.body.id;
  // The first service sent is "Consulta General", the one removed from the form below.
  const service = requests.find(({ name }) => name === create)!.body.id;
  // A second server with its own list of requests, so that the final check sees just what the
  // second press sent.
  const answers = serve({
    [`PATCH /specialists/${id}`]: () => ({}),
    [`DELETE /specialist-services/${service}`]: () => ({}),
    'POST /specialist-services': ({ body }) => body,
  });
  // Created by the first press, and no longer wanted.
  await page.getByRole('button', { name: 'Eliminar el servicio Consulta General' }).click();
  // The button still says "Registrar Especialista", although the specialist exists by now: the
  // label depends on whether the page was opened with stored data.
  await save();
  await expect.poll(() => history.at(-1)).toBe('/appointments');
  // Of the four services, the unwanted one is deleted and the refused one is created. The two that
  // were saved and kept cause no request.
  expect(names(answers.requests)).toEqual(['PATCH /specialists/id', 'DELETE /specialist-services/id', create]);
});

test('a service whose creation got no answer is deleted when it is taken out of the form', async () => {
  // With a lost answer the page cannot tell whether the service was created, unlike with a
  // refusal.
  const { answers, requests } = serve({
    'POST /specialists': ({ body }) => ({ id: body.id }),
    'POST /specialist-services': ({ body }) => (body.duration === 30 ? lostAnswer() : body),
  });
  const { history } = await open();
  await fill();
  await save();
  await expectText(/^No se pudo crear «Consulta de Seguimiento»/);
  const [specialist] = writesOf(requests);
  // The creation without an answer is taken to be the last write so far. Its id is needed to
  // answer the DELETE.
  const lost = writesOf(requests).at(-1)!.body.id;
  // Added to the server already installed. The specialist was created by the first press, so the
  // second one updates it.
  answers[`PATCH /specialists/${specialist!.body.id}`] = () => ({});
  // It had never arrived.
  answers[`DELETE /specialist-services/${lost}`] = () => refusal(404, 'No existe');
  await page.getByRole('button', { name: 'Eliminar el servicio Consulta de Seguimiento' }).click();
  await save();
  // Reaching the list shows that the 404 counts as done: the service is absent, which is what the
  // deletion wanted.
  await expect.poll(() => history.at(-1)).toBe('/appointments');
  expect(writesOf(requests).at(-1)!.name).toBe(`DELETE /specialist-services/${lost}`);
});

test('a creation whose answer was lost is looked for first, and repeated with its key when it never arrived', async () => {
  const { answers, requests } = serve({ 'POST /specialists': lostAnswer });
  const { history } = await open();
  await fill();
  await save();
  // Wait until the request is recorded, because the next line reads it.
  await expect.poll(() => names(requests)).toEqual(['POST /specialists']);
  const [first] = writesOf(requests);
  // The second press first tries to update under the id it had chosen. A 404 tells it that the
  // first creation never arrived, so it may create again.
  answers[`PATCH /specialists/${first!.body.id}`] = () => refusal(404, 'No existe');
  answers['POST /specialists'] = () => refusal(409, 'Ese correo ya pertenece a otra persona.');
  await save();
  await expectText('Ese correo ya pertenece a otra persona.');
  // The same key marks this as a repetition of the first creation, so one that did arrive after
  // all could be recognised instead of being made twice.
  expect(writesOf(requests).at(-1)).toMatchObject({ name: 'POST /specialists', key: first!.key });

  // Refused for certain: the next attempt is a new one.
  answers['POST /specialists'] = ({ body }) => ({ id: body.id });
  answers['POST /specialist-services'] = ({ body }) => body;
  await save();
  await expect.poll(() => history.at(-1)).toBe('/appointments');
  // Services are written after the specialist, hence the search from the end for the last
  // specialist creation. Its key must differ, as the refusal had settled the earlier attempt.
  expect(writesOf(requests).findLast(({ name }) => name === 'POST /specialists')!.key).not.toBe(first!.key);
});

test('without the stored data there is no form that could replace them', async () => {
  serve({});
  // The specialist can be read but the services cannot. A form opened with the half that was read
  // could overwrite the rest when saved.
  const { replica } = await open('s1', {
    rows: {
      users: [{ id: 'rosa', name: 'Rosa', last_name: 'Mar' }],
      specialists: [{ id: 's1', user_id: 'rosa', specialty_type: 'nutriologo', license: '77', working_hours: {} }],
      specialistServices: [{ specialist_id: 's1', name: 'Vieja', duration: 20, price: 1, status: 'INACTIVE' }],
    },
    unreadable: ['specialistServices'],
  });
  await expectText('Error al cargar datos');
  // No save button means that no form was rendered, not merely that it was disabled.
  expect(button('Actualizar Especialista').query()).toBeNull();
  replica.repair();
  retryRead();
  await expect.element(page.getByLabelText(/^Número de Cédula/)).toHaveValue('77');
  await expect.element(field('Nombre del servicio')).toHaveValue('Vieja');
  await save('Actualizar Especialista');
  // The stored working hours are empty, so the form stops at its own validation and nothing is
  // sent.
  await expectText('Debe seleccionar al menos un día de trabajo');
});

test('an edit sends only what was changed: an inactive service stays so until it is switched on', async () => {
  const { requests } = serve({ 'PATCH /specialists/s1': () => ({}), 'PATCH /specialist-services/c': () => ({}) });
  // What the three services have in common. The one without a status, 'a', stands for an active
  // service.
  const service = { specialist_id: 's1', duration: 30, price: 1 };
  const { history } = await open('s1', {
    rows: {
      users: [{ id: 'rosa', name: 'Rosa', last_name: 'Mar' }],
      specialists: [
        {
          id: 's1',
          user_id: 'rosa',
          specialty: 'Nutrición deportiva',
          specialty_type: 'nutriologo',
          license: '77',
          experience: 5,
          working_hours: { monday: { start: '09:00', end: '17:00' } },
        },
      ],
      specialistServices: [
        { ...service, id: 'a', name: 'Activo' },
        { ...service, id: 'b', name: 'Retirado', status: 'INACTIVE' },
        { ...service, id: 'c', name: 'Vuelve', status: 'INACTIVE' },
      ],
    },
  });
  await page.getByLabelText('Años de Experiencia').clear();
  // The third group is 'Vuelve', the service with id 'c'.
  await page.getByRole('group', { name: 'Servicio 3' }).getByRole('checkbox').click();
  await save('Actualizar Especialista');
  await expect.poll(() => history.at(-1)).toBe('/appointments');
  // An array has to match in length too, so this also proves that nothing was sent for 'b', which
  // stays inactive. The emptied experience travels as null; leaving it out would mean "unchanged".
  expect(writesOf(requests)).toMatchObject([
    { name: 'PATCH /specialists/s1', body: { experience: null } },
    { name: 'PATCH /specialist-services/c', body: { status: 'ACTIVE' } },
  ]);
  // The match above tolerates extra fields in a body, so the keys are compared separately.
  expect(Object.keys(writesOf(requests)[0]!.body)).toEqual(['experience']);
});

test('an edited day or booking rule takes back none that another desk changes meanwhile', async () => {
  const { requests } = serve({ 'PATCH /specialists/s1': () => ({}) });
  // Two different working days, so that the result shows whose version of a day was kept.
  const [long, short] = [
    { start: '09:00', end: '17:00' },
    { start: '09:00', end: '12:00' },
  ];
  const rules = { advanceBooking: 7, bufferTime: 0, sendReminders: true, allowCancellations: false };
  const { replica, history } = await open('s1', {
    rows: {
      users: [{ id: 'rosa', name: 'Rosa', last_name: 'Mar' }],
      specialists: [
        {
          id: 's1',
          user_id: 'rosa',
          specialty_type: 'nutriologo',
          license: '77',
          working_hours: { monday: long, tuesday: long, thursday: long },
          appointment_config: rules,
        },
      ],
      specialistServices: [{ id: 'a', specialist_id: 's1', name: 'Consulta', duration: 30, price: 1 }],
    },
  });
  // Here Monday is switched off, Friday is switched on and the reminders are turned off.
  await page.getByRole('group', { name: 'Lunes' }).getByRole('checkbox', { name: 'Lunes' }).click();
  await page.getByRole('group', { name: 'Viernes' }).getByRole('checkbox', { name: 'Viernes' }).click();
  await page.getByRole('checkbox', { name: /recordatorio/i }).click();
  // Meanwhile the other desk drops Tuesday, shortens Thursday, adds Sunday and sets the buffer to
  // 15. The open form does not show any of this.
  await replica.sync({
    specialists: [
      {
        id: 's1',
        working_hours: { monday: long, thursday: short, sunday: short },
        appointment_config: { ...rules, bufferTime: 15 },
      },
    ],
  });
  await save('Actualizar Especialista');
  await expect.poll(() => history.at(-1)).toBe('/appointments');
  // Changes are merged day by day and rule by rule. Thursday and Sunday come from the other desk,
  // Friday from this form with the hours a newly chosen day gets, and the buffer of 15 survives
  // next to the reminders turned off here.
  expect(writesOf(requests)[0]!.body).toMatchObject({
    workingHours: { thursday: short, sunday: short, friday: long },
    appointmentConfig: { ...rules, bufferTime: 15, sendReminders: false },
  });
  // The match above would let extra days pass. Exactly three days prove that Monday, removed here,
  // and Tuesday, removed there, are both gone.
  expect(Object.keys(writesOf(requests)[0]!.body.workingHours as object)).toHaveLength(3);
});
