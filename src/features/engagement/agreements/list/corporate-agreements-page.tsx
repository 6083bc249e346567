/** Every company whose employees get a discount, with the members that count and the tier that they reach. */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import { AgreementDialog } from '../form/agreement-dialog';
import { type CorporateAgreementsSummary, useCorporateAgreementsSummary } from '../records/use-agreements';
import { AGREEMENT_COLUMNS } from './agreement-columns';
import { useCorporateAgreementsTable } from './use-agreements-table';

/**
 * The guard wraps the whole page, so without access to agreements the denial takes the place of
 * the header, the counters and the table. Creating needs a permission of its own, which both the
 * header button and the hint for an empty table ask for. The dialog stays mounted and is opened by
 * state alone.
 */
export function CorporateAgreementsPage() {
  const navigate = useAppNavigate();
  const [isCreating, setIsCreating] = useState(false);
  // Shared by a click on a row and by the creation dialog, which hands over the id of the stored
  // agreement. Both therefore end on the same detail page.
  const openAgreement = (id: string) => navigate(ROUTES.CORPORATE_AGREEMENTS.DETAIL(id));
  return (
    <PermissionGuard access="corporate_agreements" fallback={<PermissionDenied />}>
      <Page fill>
        <PageHeader
          title="Convenios empresariales"
          subtitle="Empresas con descuento para sus empleados"
          backTo={ROUTES.ADMIN.PROMOTIONS}
          backLabel="Promociones"
          actions={[
            {
              label: 'Nuevo convenio',
              icon: <Plus aria-hidden />,
              onClick: () => setIsCreating(true),
              access: 'corporate_agreements.create',
            },
          ]}
        />
        <Counters />
        <QueryDataTable
          queryHook={useCorporateAgreementsTable}
          columns={AGREEMENT_COLUMNS}
          columnPicker={{ storageKey: 'nubo.columnas.convenios' }}
          firstStep={{
            access: 'corporate_agreements.create',
            text: 'Registra a la primera empresa con «Nuevo convenio».',
          }}
          onOpenRow={({ id }) => openAgreement(id)}
        />
        <AgreementDialog open={isCreating} onOpenChange={setIsCreating} onCreated={openAgreement} />
      </Page>
    </PermissionGuard>
  );
}

/**
 * Reads its totals apart from the table, so a failure here replaces the three tiles only and
 * leaves the table to report on its own read.
 */
function Counters() {
  const summary = useCorporateAgreementsSummary();
  // Checked before the values are used, because missing totals must show as a failure and not as
  // tiles without a figure.
  if (summary.error) return <ReadFailureAlert read={summary} what="los totales de convenios" />;
  // Gives undefined until the totals arrive, which keeps "not known yet" distinct from a real
  // count of 0.
  const shown = (counter: keyof CorporateAgreementsSummary) => summary.data?.[counter];
  return (
    <div className="grid gap-3 sm:grid-cols-3">
      <FigureTile label="Convenios activos" value={shown('activeAgreements')} tone="accent" />
      <FigureTile label="Socios acreditados" value={shown('accreditedMembers')} tone="success" />
      <FigureTile
        label="Verificaciones por vencer"
        value={shown('expiringIn30Days')}
        note="en los próximos 30 días"
        tone="warning"
      />
    </div>
  );
}
