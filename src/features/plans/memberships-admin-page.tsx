/** The plans that the point of sale sells: their prices, durations and what they include. */
import { Plus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_FINANCE } from '@/common/page/ways-back';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { DeleteMembershipDialog } from './delete-membership-dialog';
import { membershipColumns } from './membership-columns';
import { CreateMembershipDialog, EditMembershipDialog } from './plan-dialogs';
import type { MembershipPlan } from './public/membership-plans';
import { useMembershipsDataTable } from './use-memberships-data-table';

/**
 * The state and hooks of the page live in Plans, below the guard, so they run only when the guard
 * renders its children. The fallback is what a user without the read permission gets.
 */
export const MembershipsAdminPage = () => (
  <PermissionGuard
    access="finance.memberships"
    fallback={
      <PermissionDenied
        {...BACK_TO_FINANCE}
        subtitle="No tienes permisos para ver los planes de membresía"
        description="Necesitas permisos de lectura en el módulo de Planes de Membresía para acceder a esta sección."
      />
    }
  >
    <Plans />
  </PermissionGuard>
);

function Plans() {
  const [isCreating, setCreating] = useState(false);
  // Each of the two holds the plan that its dialog is about, so the row menu can open either
  // dialog for any row.
  const editing = useDialogFor<MembershipPlan>();
  const deleting = useDialogFor<MembershipPlan>();
  // Without this permission onOpenRow stays undefined, and opening a row does not lead to the edit
  // dialog.
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'finance.memberships.edit' });
  // The show functions are taken out so that the columns can depend on them alone and not on the
  // whole dialog objects.
  const { show: edit } = editing;
  const { show: remove } = deleting;
  // Any action other than edit goes to the delete dialog, so a new kind of action needs a branch
  // of its own here.
  const columns = useMemo(
    () => membershipColumns((action, plan) => (action === 'edit' ? edit(plan) : remove(plan))),
    [edit, remove],
  );

  // The edit and delete dialogs are mounted only while they have a subject, and their key makes a
  // new opening start with new state. The edit dialog gets just the plan's id and reads the plan
  // itself, because the table row may be older than what is stored; the delete dialog works with
  // the row's plan. The create dialog stays mounted and is merely opened and closed.
  return (
    <Page fill>
      <PageHeader
        {...BACK_TO_FINANCE}
        title="Gestión de Membresías"
        subtitle="Administra planes, precios y beneficios"
        actions={[
          {
            label: 'Nueva Membresía',
            icon: <Plus aria-hidden />,
            access: 'finance.memberships.create',
            onClick: () => setCreating(true),
          },
        ]}
      />
      <div className="flex items-baseline gap-3 px-1">
        <h2 className="font-semibold">Planes de Membresía</h2>
        <p className="text-sm text-secondary">Administra todos los planes de membresía disponibles</p>
      </div>
      <QueryDataTable
        queryHook={useMembershipsDataTable}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.membresias' }}
        firstStep={{ access: 'finance.memberships.create', text: 'Crea el primer plan con «Nueva Membresía».' }}
        onOpenRow={mayEdit ? edit : undefined}
      />
      <CreateMembershipDialog open={isCreating} onOpenChange={setCreating} />
      {editing.subject && <EditMembershipDialog key={editing.key} {...editing.dialog} planId={editing.subject.id} />}
      {deleting.subject && <DeleteMembershipDialog key={deleting.key} {...deleting.dialog} plan={deleting.subject} />}
    </Page>
  );
}
