/*
 * Drives the notice card in a browser page against a fake server whose answers each test supplies
 * by request name. Every test goes through `open`, which installs the server, renders the card for
 * one person and returns the list of requests made, so that a test can count them. The status
 * answer decides what the card says about the link and which buttons it offers. Where an answer
 * has to change while the card stays mounted, its handler reads a local variable or is replaced in
 * the same object.
 */
import type { ComponentProps } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText } from '@/common/testing/screen-actions';
import { startNoticeTest, turnOnMemberApp } from '../testing/notice-setup';
import { NotifyMemberCard } from './notify-member-card';

beforeEach(startNoticeTest);

const STATUS = 'GET /members/m1/nubo-link-status';
const INVITE = 'POST /members/m1/invite-to-nubo';
const linkOf = (status: string, more: object = {}) => ({ status, partnerName: 'Nubo', ...more });

/**
 * The server goes in before the render because the card asks for the link status as soon as it
 * mounts. `props` is spread after the defaults, so a test passes null to take away the phone, the
 * e-mail or the membership.
 */
async function open(
  answers: Parameters<typeof installFakeServer>[0],
  props: Partial<ComponentProps<typeof NotifyMemberCard>> = {},
  options?: ScreenOptions,
) {
  const requests = installFakeServer(answers);
  const ana = {
    memberId: 'm1',
    userId: 'ana',
    displayName: 'Ana Ruiz',
    phone: '4421112233',
    email: 'ana@correo.example',
  };
  const acceso = { invitarNubo: 'members.detail.nubo', envioNubo: 'members.detail.notify' } as const;
  await renderScreen(<NotifyMemberCard {...ana} acceso={acceso} {...props} />, options);
  return requests;
}

test.each([
  ['on', '4421112233', 'Se puede enviar por Nubo o por WhatsApp.', true],
  ['on', null, 'Se enviará por Nubo.', true],
  ['off', '4421112233', 'Se enviará por WhatsApp.', true],
  ['off', 'N/A', 'Esta persona no tiene teléfono registrado.', false],
])('with the member app %s, a linked member with the phone %s: %s', async (setting, phone, text, canWrite) => {
  // Must come before the render, during which the card reads the flag.
  if (setting === 'on') turnOnMemberApp();
  await open({ [STATUS]: () => linkOf('active', { nuboDisplayName: 'anita' }) }, { phone });
  await expectText('@anita');
  await expectText(text);
  // Only the last row leaves no channel: the app is off and "N/A" is no usable phone. In the
  // others the attribute is absent, which reads as null.
  expect(button('Escribir aviso').element().ariaDisabled).toBe(canWrite ? null : 'true');
});

test('a double click invites once and says so once; the next invitation replaces it', async () => {
  // The status handler reads this on each request, so a status fetched after the invitation
  // reports it as sent.
  let lastInviteAt: string | null = null;
  let answer = () => {};
  const requests = await open({
    [STATUS]: () => linkOf('never_linked', { lastInviteAt }),
    async [INVITE]() {
      // Holds the answer back until the test calls `answer()`, so that "Enviando..." stays long
      // enough to be seen.
      await new Promise<void>((resolve) => (answer = resolve));
      lastInviteAt = new Date().toISOString();
      return { sentToEmail: 'ana@correo.example' };
    },
  });
  await button('Invitar a Nubo').click();
  await expect.element(button('Enviar invitación')).toBeVisible();
  // Both before the next render, which disables the button.
  const confirm = button('Enviar invitación').element() as HTMLElement;
  confirm.click();
  confirm.click();
  await expect.element(button('Enviando...')).toBeDisabled();
  answer();
  await button('Reenviar invitación a Nubo').click();
  await expectText('La invitación anterior quedará invalidada al enviar esta.');
  // The filter leaves out the status requests: two clicks, one POST.
  expect(requests.filter(({ name }) => name === INVITE)).toHaveLength(1);
  expect(page.getByText('Invitación enviada a ana@correo.example').all()).toHaveLength(1);
});

// A refusal brings a text that is shown as it stands. A lost answer leaves open whether the server
// acted, so the card must not claim that nothing was sent.
test.each([
  [() => refusal(503, 'El correo no está disponible.'), 'El correo no está disponible.'],
  [lostAnswer, 'puede que la invitación sí se haya enviado'],
])('a failed invitation says why and keeps its question open (%#)', async (answer, reason) => {
  await open({ [STATUS]: () => linkOf('revoked'), [INVITE]: answer });
  await button('Reenviar invitación a Nubo').click();
  await button('Enviar invitación').click();
  await expectText(reason);
  await expect.element(button('Enviar invitación')).toBeEnabled();
});

test('a member without an e-mail cannot be invited', async () => {
  await open({ [STATUS]: () => linkOf('never_linked') }, { email: null });
  await expect.element(button('Invitar a Nubo')).toHaveAccessibleDescription('El socio no tiene email registrado');
});

test('inviting and the templates need their rights', async () => {
  await open(
    { [STATUS]: () => linkOf('never_linked') },
    {},
    { grants: { members: 'on', 'members.notify_many': 'on' } },
  );
  // Waiting for this text first makes sure that the status has arrived; before that, the missing
  // buttons would prove nothing.
  await expectText('Aún no vincula su cuenta de Nubo.');
  expect([button('Invitar a Nubo').query(), button('Plantillas').query()]).toEqual([null, null]);
});

test('without the server WhatsApp still works, the card remembers it, and the link is read again on request', async () => {
  turnOnMemberApp();
  // Keeps the WhatsApp step from opening a real window.
  vi.spyOn(window, 'open').mockReturnValue(null);
  const answers = { [STATUS]: (): unknown => lostAnswer() };
  const requests = await open(answers);
  await expectText('No se pudo consultar el vínculo de Nubo.');
  // The first read and one automatic retry, both before the error appears.
  expect(requests.map(({ name }) => name)).toEqual([STATUS, STATUS]);
  await button('Escribir aviso').click();
  await page.getByLabelText('Título').fill('Hola');
  await page.getByLabelText('Mensaje').fill('Pasa a recepción');
  await button('WhatsApp').click();
  await expectText('Ya le enviaste un aviso hace un momento · en este equipo');
  // The server was given this same object, so the next request finds the new handler without
  // another render.
  answers[STATUS] = () => linkOf('revoked');
  await button('Reintentar').click();
  await expectText('Desvinculó su cuenta de Nubo.');
});

test.each<[ScreenOptions, string]>([
  [{ rows: { employees: [{ user_id: 'ana' }] } }, 'Forma parte del personal'],
  [{ rows: { employees: [{ user_id: 'ana', end_date: '2026-01-31' }] } }, 'Agregar función de socio'],
  [{ unreadable: ['employees'] }, 'Los avisos en Nubo son para socios.'],
])('a person who is no member has no link to ask about (%#)', async (options, text) => {
  const requests = await open({}, { memberId: null }, options);
  await expectText(text);
  // With a null `memberId` the status query must not run at all.
  expect(requests).toEqual([]);
});
