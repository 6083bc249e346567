/*
 * Renders links of several kinds at one user's page, first with full access and then under the
 * preview of a role that can't open users. The second list of links shows what each kind does when
 * its target is closed.
 */
import { expect, test } from 'vitest';
import { makeRolePreview } from '../access/session-access';
import { PageHeader } from '../page/page-header';
import { useAuthStore } from '../session/session';
import { renderScreen } from '../testing/render-screen';
import { Button } from '../ui/controls/button';
import { PageLink } from '../ui/controls/page-link';

test('what leads to a page follows the rights of the role that is shown', async () => {
  const screen = await renderScreen(
    <>
      <PageHeader title="Ana" backTo="/users" backLabel="Volver a Usuarios" />
      <PageLink href="/users/7">Ana Ruiz</PageLink>
      <PageLink isAction href="/users/7">
        Ver ficha completa
      </PageLink>
      <Button linkTo="/members/7?tab=pagos">Socio</Button>
      <Button linkTo="/users/7">Usuario</Button>
    </>,
    { path: '/users/7' },
  );
  const links = () =>
    [...screen.container.querySelectorAll('a')].map((link) => `${link.textContent} ${link.getAttribute('href')}`);
  expect(links()).toEqual([
    'Volver a Usuarios /users',
    'Ana Ruiz /users/7',
    'Ver ficha completa /users/7',
    'Socio /members/7?tab=pagos',
    'Usuario /users/7',
  ]);
  // The role opens `reception` and `members` but not `users`, so the way back leads to
  // `/reception` under a new label, the member's button stays, and «Ana Ruiz» remains as text
  // without a link.
  useAuthStore.setState({ preview: makeRolePreview('r', 'Recepción', { reception: 'on', members: 'on' }) });
  await expect.poll(links).toEqual(['Volver a Inicio /reception', 'Socio /members/7?tab=pagos']);
  expect(screen.container.textContent).toContain('Ana Ruiz');
});
