/** The loyalty programme: its settings and its levels. */
import { Award, Plus } from 'lucide-react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_PROMOTIONS } from '@/common/page/ways-back';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { DeleteOfferDialog } from '@/features/promotions/coupons/public/delete-offer-dialog';
import { OfferCards } from '@/features/promotions/coupons/public/offer-cards';
import type { LoyaltyTier } from '@main/powersync/tables/row-types';
import { scopeName, useLevelScopes } from './level-scopes';
import { LoyaltyProgramSettingsCard } from './loyalty-program-settings-card';
import { LoyaltyTierCard } from './loyalty-tier-card';
import { LoyaltyTierFormDialog } from './loyalty-tier-form-dialog';
import { useLoyaltyConfigList } from './public/use-loyalty-config';
import { useDeleteLoyaltyConfig } from './use-loyalty-changes';

/**
 * The guard stands outside the component that has the hooks, so the levels and scopes are read
 * only when LoyaltyProgram is rendered.
 */
export const LoyaltyConfigPage = () => (
  <PermissionGuard
    access="promotions.loyalty"
    fallback={
      <PermissionDenied
        {...BACK_TO_PROMOTIONS}
        subtitle="Programa de Lealtad"
        description="No tienes permisos de administrador para acceder a la configuración del programa de lealtad. Contacta a tu supervisor si necesitas acceso."
      />
    }
  >
    <LoyaltyProgram />
  </PermissionGuard>
);

/**
 * Holds the list and its two dialogs. A card only reports which level was chosen: the editor or
 * the deletion takes that level as its subject, and the dialogs below are drawn from it.
 */
function LoyaltyProgram() {
  const tiers = useLoyaltyConfigList();
  const scopes = useLevelScopes();
  // Governs both ways to start a level: without it the header has no action and the empty state
  // has no button.
  const { hasAccess: mayCreate } = usePermissionGuard({ access: 'promotions.loyalty.create' });
  // A null subject stands for a new level and a tier for one being edited, so a single form dialog
  // serves both.
  const editor = useDialogFor<LoyaltyTier | null>();
  const deleting = useDialogFor<LoyaltyTier>();
  const deletion = useDeleteLoyaltyConfig();
  const create = () => editor.show(null);
  // Takes the level from the current list and not as it was when its dialog opened, so a sync
  // reaches the open form: if Oro was opened at 6 months and another desk makes it 9, the form
  // receives 9. For a new level, or one that has left the list, the subject itself is used.
  const edited = tiers.data?.find(({ id }) => id === editor.subject?.id) ?? editor.subject;

  // The form dialog stays in the tree and starts anew when editor.key changes. The delete dialog
  // is mounted only while there is a subject, because it can't be drawn without an offer. Plan and
  // branch names go through scopeName, so a card can tell a deleted plan from a list that failed
  // to load.
  return (
    <Page>
      <PageHeader
        {...BACK_TO_PROMOTIONS}
        title="Programa de Lealtad"
        subtitle="Configura descuentos por lealtad para premiar a tus socios fieles"
        actions={mayCreate ? [{ label: 'Nuevo Nivel', icon: <Plus aria-hidden />, onClick: create }] : []}
      />
      <LoyaltyProgramSettingsCard />
      <OfferCards
        read={tiers}
        failureTitle="Error al cargar configuraciones:"
        empty={
          <EmptyStateCard
            icon={<Award />}
            title="Sin niveles de lealtad"
            description="Crea tu primer nivel de descuento por lealtad para premiar a tus miembros fieles."
            actionButton={mayCreate ? { label: 'Crear Primer Nivel', onClick: create } : undefined}
          />
        }
      >
        {(tier) => (
          <LoyaltyTierCard
            key={tier.id}
            config={tier}
            planName={scopeName(scopes.plans, tier.membershipId)}
            branchName={scopeName(scopes.branches, tier.branchId)}
            onEdit={() => editor.show(tier)}
            onDelete={() => deleting.show(tier)}
          />
        )}
      </OfferCards>
      <LoyaltyTierFormDialog key={editor.key} {...editor.dialog} {...scopes} config={edited} />
      {deleting.subject && (
        <DeleteOfferDialog
          {...deleting.dialog}
          offer={deleting.subject}
          deletion={deletion}
          title="¿Eliminar configuración?"
          description="El nivel dejará de aplicarse en caja. Se conserva en el historial: las ventas que ya lo usaron siguen mostrando qué nivel se aplicó."
        />
      )}
    </Page>
  );
}
