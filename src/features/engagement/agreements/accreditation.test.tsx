/*
 * Runs the accreditation card and its dialog in a real browser against a replica filled with test
 * rows. Each test renders a screen, acts as a user would, and then checks the visible text, the
 * rows or the writes that the replica recorded. The rows and the permissions given to renderScreen
 * set the case. Success toasts are replaced by a spy, which the tests poll to know that a save has
 * finished.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useAuthStore } from '@/common/session/session';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button } from '@/common/testing/screen-actions';
import { toast } from '@/common/ui/feedback/toast';
import { MemberAgreementsCard } from './public/member-agreements-card';
import { VerifyMemberDialog } from './public/verify-member-dialog';
import { agreementRows, dayFromToday } from './testing/agreement-rows';

/**
 * Ana's link is revoked and its verification ended yesterday, yet it still carries a number,
 * evidence and notes. That lets the tests tell what a renewed accreditation keeps from what it
 * replaces.
 */
const ROWS = agreementRows({
  agreement: { verification_valid_days: 90 },
  links: {
    Ana: {
      status: 'REVOKED',
      revoked_at: '2026-01-01 18:00:00Z',
      employee_number: '77',
      verification_evidence: 'HR_LETTER',
      verification_notes: 'Carta de enero',
      verification_expires_at: dayFromToday(-1),
    },
  },
});
/**
 * Its last day is today, so choosing it also shows that an agreement is still offered on the day
 * it ends.
 */
const CLINIC = { id: 'c', name: 'Clínica', code: 'CLI', requires_evidence: true, valid_until: dayFromToday(0) };

/**
 * Waits until the list has closed, so that the next click doesn't land on it or find its options.
 */
async function choose(label: string, option: string) {
  await page.getByRole('combobox', { name: label }).click();
  await page.getByRole('option', { name: option }).click();
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
}

/**
 * The options come after the default rows, so a test that passes its own rows replaces these
 * entirely instead of adding to them.
 */
const showCard = (memberId: string, options?: ScreenOptions) =>
  renderScreen(<MemberAgreementsCard memberId={memberId} memberName={`${memberId} Ruiz`} />, {
    rows: ROWS,
    ...options,
  });

// The toast spy returns a string in place of a toast and shows nothing, so tests look at its calls
// and not at the page.
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(toast, 'success').mockReturnValue('');
});

test('accrediting a member in a company that has their link verifies that link again, and adds none', async () => {
  const { replica, container } = await showCard('Ana');
  // The texts run together because the content of neighbouring elements is joined without spaces.
  // The expiry of dayFromToday(-1) reads as "Venció hace 1 día".
  await expect.element(container).toHaveTextContent('AeropartesRevocadoNº 77Venció hace 1 díaRevalidar');
  await button('Acreditar').click();
  await choose('Empresa', 'Aeropartes · AERO');
  await expect.element(page.getByRole('heading', { name: 'Reactivar acreditación' })).toBeVisible();
  // The dialog starts from what the link already holds, so the user doesn't type it again.
  await expect.element(page.getByLabelText('Notas')).toHaveValue('Carta de enero');
  await button('Reactivar y revalidar').click();
  await expect.poll(() => toast.success).toHaveBeenCalledWith('Acreditación reactivada');
  // Matching against an array of one also demands that there is just one row, which proves that no
  // second link was added. The new expiry is today plus the agreement's 90 days.
  expect(await replica.rows('corporateAgreementMembers')).toMatchObject([
    {
      id: 'Ana',
      status: 'ACTIVE',
      revoked_at: null,
      employee_number: '77',
      verification_evidence: 'HR_LETTER',
      verification_expires_at: dayFromToday(90),
    },
  ]);

  // The card follows the replica: the link that was just made active can be revoked from it again.
  await button('Revocar').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Revocar' }).click();
  await expect.element(container).toHaveTextContent('Revocado');
});

test('the evidence of one company does not pass for that of another, which requires its own', async () => {
  const { replica } = await showCard('Ana');
  // Added after the card is on screen, so the dialog has to offer an agreement that arrived by
  // sync.
  await replica.sync({ corporateAgreements: [CLINIC] });
  await button('Acreditar').click();
  // Aeropartes comes first on purpose. It fills the form from Ana's old link, and the change to
  // Clínica must then empty it.
  await choose('Empresa', 'Aeropartes');
  await expect.element(page.getByLabelText('Notas')).toHaveValue('Carta de enero');
  await choose('Empresa', 'Clínica');
  const submit = page.getByRole('dialog').getByRole('button', { name: 'Acreditar' });
  // Clínica requires evidence, so this first attempt has to stop at the message. If HR_LETTER had
  // been carried over, it would pass.
  await submit.click();
  await expect.element(page.getByText('Este convenio exige registrar la evidencia')).toBeVisible();

  await choose('Evidencia', 'Recibo de nómina');
  // A double click must still save once, which the single toast and the empty list of other writes
  // confirm.
  await submit.dblClick();
  await expect.poll(() => toast.success).toHaveBeenCalledExactlyOnceWith('Ana Ruiz acreditado en Clínica');
  const [write, ...others] = await replica.writes();
  const { data } = write!;
  expect(data).toMatchObject({ agreement_id: 'c', member_id: 'Ana', verification_evidence: 'PAYROLL_RECEIPT' });
  // Neither the number 77 nor the notes of the other company may reach the new link.
  expect([data.employee_number, data.verification_notes, others]).toEqual([undefined, undefined, []]);
});

test('agreements that are off, over or yet to start are not offered', async () => {
  // Each one breaks a single condition: switched off, ended yesterday, or starting tomorrow. Were
  // one of the checks missing, its agreement would be offered and the empty message would not
  // show.
  const corporateAgreements = [
    { is_active: false },
    { valid_until: dayFromToday(-1) },
    { valid_from: dayFromToday(1) },
  ];
  await showCard('Beto', { rows: { corporateAgreements } });
  await button('Acreditar').click();
  await expect.element(page.getByText('No hay convenios activos y vigentes.')).toBeVisible();
  // With nothing to choose, submitting has to ask for the company rather than save.
  await page.getByRole('dialog').getByRole('button', { name: 'Acreditar' }).click();
  await expect.element(page.getByText('Elige la empresa del convenio')).toBeVisible();
});

// A failed read must not look like a member without agreements, which would invite a second
// accreditation.
test('agreements that cannot be read show as a failure, on the card and in the dialog', async () => {
  await showCard('Ana', { unreadable: ['corporateAgreements'] });
  await expect.element(page.getByText('No se pudieron leer sus convenios')).toBeVisible();
  await button('Acreditar').click();
  await expect.element(page.getByText('No se pudieron leer los convenios')).toBeVisible();
});

test('who may not accredit sees the card only for a member who has a link, and without buttons or a way to the agreement', async () => {
  // Grants the members module and nothing on agreements, so the card may be read but not acted on.
  const { container, replica } = await showCard('Ana', { grants: { members: 'on' } });
  await expect.element(page.getByText('Aeropartes')).toBeVisible();
  // This looks at the page once without waiting, so it has to come after the company's name is
  // visible. Before that it would pass on an empty screen.
  for (const role of ['button', 'link'] as const) expect(page.getByRole(role).elements()).toEqual([]);
  // Without a link such a user has nothing to read or do here, so the whole card must go.
  await replica.remove('corporateAgreementMembers', 'Ana');
  await expect.element(container).not.toHaveTextContent('Convenio empresarial');
});

test('a person who is no member is not accredited', async () => {
  const agreement = { id: 'a', name: 'Aeropartes', verificationValidDays: 90, requiresEvidence: false };
  // Eva exists as a user but has no member row, so the search finds her and the dialog must still
  // refuse her.
  const { replica } = await renderScreen(<VerifyMemberDialog open onOpenChange={() => {}} agreement={agreement} />, {
    rows: { users: [{ name: 'Eva', last_name: 'Paz' }] },
  });
  await page.getByPlaceholder('Busca por nombre').fill('eva');
  await page.getByRole('option', { name: /Eva Paz/ }).click();
  await expect.element(page.getByText('Esta persona no tiene ficha de socio.')).toBeVisible();
  await button('Acreditar').click();
  await expect.element(page.getByText('Elige un socio (la persona tiene que tener ficha de socio)')).toBeVisible();
  // Both messages could show while a write slipped through, so the replica is checked as well.
  expect(await replica.writes()).toEqual([]);
});

// The dialog is opened directly, without the card that would hide its button, to prove that it
// checks the permission itself.
test('who may not change members accredits nobody, whichever screen opened the dialog', async () => {
  const agreement = { id: 'a', name: 'Aeropartes', verificationValidDays: 90, requiresEvidence: false };
  const socio = { memberId: 'Eva', nombre: 'Eva' };
  const { replica } = await renderScreen(
    <VerifyMemberDialog open onOpenChange={() => {}} {...{ agreement, socio }} />,
    {
      grants: { members: 'on' },
    },
  );
  await page.getByLabelText('Número de empleado').fill('77');
  // Enter submits the form from the field, a way in that doesn't depend on the button.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('No tienes permiso para acreditar socios')).toBeVisible();
  expect(await replica.writes()).toEqual([]);

  // The permission is granted while the dialog is open. The same form then saves, so the refusal
  // came from the permission and not from its data, and the single write shows that the refused
  // attempt left none behind.
  useAuthStore.setState({ permissions: [{ module: 'members', accessLevel: 'update', description: '' }] });
  await button('Acreditar').click();
  await expect.poll(() => replica.writes()).toHaveLength(1);
});
