/*
 * Checks what guards, sensitive figures and tabs draw while a role is being edited on the screens
 * themselves. Each test renders through `editRole` with two sets of grants: the viewer's decide
 * what appears, the role's how it is marked. A fake control prints its key, so plain text shows
 * where the controls were put.
 */
import { List } from 'lucide-react';
import type { ReactNode } from 'react';
import { afterEach, expect, test } from 'vitest';
import type { AccessGrants, Grant } from '../access/effective-access';
import { setEditHere } from '../preview/edit-here';
import { renderScreen } from '../testing/render-screen';
import { DynamicTabs } from '../ui/controls/dynamic-tabs';
import { PermissionGuard } from './permission-guard';
import { SensitiveValue } from './sensitive-value';
import { useVisibleTabs } from './use-visible-tabs';

// The setting lives outside React and would outlast the rendered screen, so it is cleared for the
// next test.
afterEach(() => setEditHere(null));

const Control = ({ k }: { k: string }) => <i>[{k}]</i>;

/**
 * The role's grants go to the editing state and to the session's preview alike, so the two agree.
 * The older pair for `loans` serves the guard that asks for `module` and `permissionLevel` besides
 * its key.
 */
function editRole(screen: ReactNode, viewer: AccessGrants, role: AccessGrants) {
  setEditHere({ grants: role, Control });
  return renderScreen(screen, {
    grants: viewer,
    session: {
      preview: { roleId: 'r1', name: 'Tarde', grants: role },
      permissions: [{ module: 'loans', accessLevel: 'create', description: null }],
    },
  });
}

const FIGURE = 'dashboard.money';
/**
 * A null grant leaves the key out altogether; 'mask' gives `dashboard` 'on' and the figure 'mask'.
 */
const withFigure = (grant: Grant | null): AccessGrants => ({ dashboard: 'on', ...(grant && { [FIGURE]: grant }) });

// The viewer's grant picks the text, and a role without one strikes it through: 'on' against null
// gives a struck $90. Where the viewer has no grant, nothing shows, not even the control, though
// the role has 'on'.
test.each<[Grant | null, Grant | null, string, boolean]>([
  ['on', 'mask', `*****[${FIGURE}]`, false],
  ['on', null, `$90[${FIGURE}]`, true],
  ['mask', 'on', `*****[${FIGURE}]`, false],
  ['mask', null, `*****[${FIGURE}]`, true],
  [null, 'on', '', false],
])('a figure that the viewer has %s and the role %s shows "%s"', async (viewer, role, text, isStruck) => {
  const figure = (
    <p id="figure">
      <SensitiveValue figure={FIGURE}>$90</SensitiveValue>
    </p>
  );
  await editRole(figure, withFigure(viewer), withFigure(role));
  expect(document.querySelector('#figure')!.textContent).toBe(text);
  expect(document.querySelector('#figure .line-through') !== null).toBe(isStruck);
});

test("guards follow the viewer's own access, and frame buttons but neither pages nor closed dialogs", async () => {
  const screen = await editRole(
    <PermissionGuard access="loans" fallback="Denegado">
      <PermissionGuard access="loans.active.lend" module="loans" permissionLevel="create">
        <button>Prestar</button>
      </PermissionGuard>
      <PermissionGuard access="loans.active.return">{null}</PermissionGuard>
      <PermissionGuard access="loans.items.delete">Eliminar</PermissionGuard>
    </PermissionGuard>,
    { loans: 'on', 'loans.active.lend': 'on', 'loans.active.return': 'on' },
    { loans: 'on', 'loans.items.delete': 'on' },
  );
  await expect.element(screen.getByRole('button', { name: 'Prestar' })).toBeVisible();
  // One control is left: the outer guard, the one with null content and the one that the viewer
  // fails add none.
  expect(screen.container.innerText.replace(/\s/g, '')).toBe('Prestar[loans.active.lend]');
});

function LoanTabs() {
  const { tabs, dimmed } = useVisibleTabs(
    (['loans.active', 'loans.items', 'hr.checker.today'] as const).map((key) => ({
      key,
      access: key,
      label: key,
      icon: List,
      content: null,
    })),
  );
  return (
    <>
      <DynamicTabs tabs={tabs} />
      <output>{[...dimmed]}</output>
    </>
  );
}

test('a tab that the viewer sees and the role lacks is dimmed, not hidden', async () => {
  // `loans` alone opens both loan tabs to the viewer. The role holds just the first, so the second
  // is dimmed; `hr` is the role's and not the viewer's, so its tab doesn't appear.
  const screen = await editRole(<LoanTabs />, { loans: 'on' }, { 'loans.active': 'on', hr: 'on' });
  const tabs = screen.getByRole('tab').elements();
  expect(tabs.map((tab) => [tab.nextElementSibling?.textContent, getComputedStyle(tab).opacity])).toEqual([
    ['[loans.active]', '1'],
    ['[loans.items]', '0.5'],
  ]);
  expect(screen.container.querySelector('output')).toHaveTextContent(/^loans\.items$/);
});
