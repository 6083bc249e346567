/** One agreement: its tiers, who is accredited in it, and the tier that they reach today. */
import { Layers, Pencil, SearchX, Users } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { combineReads } from '@/common/async/read';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { useActiveMembershipPlans } from '@/features/plans/public/use-membership-plans';
import type { CorporateAgreement } from '@main/powersync/tables/row-types';
import { AgreementDialog } from '../form/agreement-dialog';
import { useAgreementMemberCount, useAgreementTiers, useCorporateAgreement } from '../records/use-agreements';
import { TierEditor } from '../tiers/tier-editor';
import { AccreditedMembersPanel } from './accredited-members-panel';
import { AgreementFactsCard, TierJumpsCard } from './agreement-facts-card';
import { CountedMembersCard } from './counted-members-card';

const { LIST } = ROUTES.CORPORATE_AGREEMENTS;

/**
 * Shown when the read succeeds without finding a row; a failed read is reported separately under
 * "los datos del convenio".
 */
const NOT_FOUND = {
  icon: <SearchX aria-hidden />,
  title: 'No encontramos este convenio',
  description: 'Puede que se haya eliminado o que la réplica todavía no lo haya recibido.',
  action: <Button linkTo={LIST}>Volver al listado</Button>,
};

/**
 * `access` decides whether a tab is offered at all. The key `tramos` is also the default tab and
 * is compared by name in `AgreementDetail`, so the three must change together.
 */
const TABS = [
  { key: 'tramos', label: 'Tramos', icon: Layers, access: 'corporate_agreements.detail.tiers' },
  { key: 'socios', label: 'Socios acreditados', icon: Users, access: 'corporate_agreements.detail.members' },
] as const;

/**
 * The guard stands outside `AgreementDetail`, whose hooks start the reads. `key={id}` builds the
 * page afresh for another agreement, so typed tiers and an open dialog do not carry over to it.
 */
export const CorporateAgreementDetailPage = ({ id }: { id: string }) => (
  <PermissionGuard access="corporate_agreements.detail" fallback={<PermissionDenied />}>
    <Page key={id}>
      <AgreementDetail id={id} />
    </Page>
  </PermissionGuard>
);

/**
 * Reads the agreement, its tiers and its count separately, so that each part of the page waits
 * for, and fails with, only what it needs.
 */
function AgreementDetail({ id }: { id: string }) {
  const read = useCorporateAgreement(id);
  // All start with the page, not one after the other.
  const tiers = useAgreementTiers(id);
  const memberCount = useAgreementMemberCount(id);
  // Only the tier editor uses the plans: if they cannot be read, the tab reports it while the card
  // with the count still works.
  const activePlans = useActiveMembershipPlans();
  // Covers the tier editor and the pin; the edit button in the header names the same permission on
  // its own.
  const canEdit = usePermissionGuard({ access: 'corporate_agreements.detail.edit' }).hasAccess;
  const { tabs } = useVisibleTabs(TABS);
  const editorData = combineReads({ tiers, memberCount, activePlans });

  // Called as a function and not used as a component: a component defined in here would be a new
  // type at each render, and React would remount the editor and lose what was typed.
  const tiersTab = (agreement: CorporateAgreement) => (
    <DataView
      read={editorData}
      what="los tramos"
      empty={null}
      loading={
        <Card aria-label="Cargando tramos…" className="p-4">
          <SkeletonLines />
        </Card>
      }
    >
      {(data) => <TierEditor {...data} agreement={agreement} canEdit={canEdit} />}
    </DataView>
  );

  // Only `tramos` is kept mounted, because unsaved tiers live in its editor and must survive a
  // visit to the other tab. The facts card gets `tiers.data`, possibly undefined, so it appears
  // without waiting for the tiers.
  return (
    <DataView read={read} what="los datos del convenio" empty={NOT_FOUND}>
      {(agreement) => (
        <>
          <AgreementHeader agreement={agreement} />
          <div className="grid items-start gap-3 lg:grid-cols-[minmax(0,1fr)_20rem]">
            <div className="min-w-0">
              <DynamicTabs
                defaultValue="tramos"
                contentClassName="pt-3 pb-0"
                tabs={tabs.map((tab) => ({
                  ...tab,
                  keepMounted: tab.key === 'tramos',
                  content:
                    tab.key === 'tramos' ? tiersTab(agreement) : <AccreditedMembersPanel agreement={agreement} />,
                }))}
              />
            </div>
            <div className="flex flex-col gap-3">
              <CountedMembersCard agreement={agreement} read={combineReads({ tiers, memberCount })} canEdit={canEdit} />
              <AgreementFactsCard agreement={agreement} tiers={tiers.data} />
              <TierJumpsCard agreementId={id} />
            </div>
          </div>
        </>
      )}
    </DataView>
  );
}

/**
 * The dialog gets the agreement as it was last read, so a change that arrives while it is open
 * reaches it too. `||` in the subtitle makes an empty legal name, and not just null, fall back to
 * the code.
 */
function AgreementHeader({ agreement }: { agreement: CorporateAgreement }) {
  const [isEditing, setIsEditing] = useState(false);
  return (
    <>
      <PageHeader
        title={agreement.name}
        subtitle={agreement.legalName || `Código ${agreement.code}`}
        backTo={LIST}
        backLabel="Volver a Convenios"
        actions={[
          {
            label: 'Editar',
            icon: <Pencil aria-hidden />,
            variant: 'neutral',
            onClick: () => setIsEditing(true),
            access: 'corporate_agreements.detail.edit',
          },
        ]}
      />
      <AgreementDialog open={isEditing} onOpenChange={setIsEditing} agreement={agreement} />
    </>
  );
}
