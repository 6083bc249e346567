/** The gym's promotions and coupons, and the latest discounts that sales were given. */
import { Plus, TicketPercent } from 'lucide-react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_PROMOTIONS } from '@/common/page/ways-back';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { DiscountCard } from './discount-card';
import { DiscountEditorDialog } from './editor/discount-editor-dialog';
import { AppliedDiscountsHistory } from './history/applied-discounts-history';
import { DeleteOfferDialog } from './public/delete-offer-dialog';
import { OfferCards } from './public/offer-cards';
import { useDeleteDiscount, useDiscountsQuery } from './use-discounts';

/**
 * The hooks that read rules and permissions sit in Discounts rather than here, so they don't run
 * until the guard renders its child. A user without read access gets the fallback instead.
 */
export const DiscountsPage = () => (
  <PermissionGuard
    access="promotions.discounts"
    fallback={
      <PermissionDenied
        {...BACK_TO_PROMOTIONS}
        subtitle="No tienes permisos para ver los cupones y descuentos"
        description="Necesitas permisos de lectura en el módulo de Promociones para acceder a esta sección."
      />
    }
  >
    <Discounts />
  </PermissionGuard>
);

/**
 * Both dialogs are driven from here: a card hands its rule to editor.show or deleting.show, and
 * the dialog then reads it back as the subject.
 */
function Discounts() {
  const rules = useDiscountsQuery();
  // Read once and handed to the cards, so that they share one day and one zone.
  const [today, zone] = [useTodayDateString(), useGymTimeZone()];
  // Creating has its own permission on top of the one for reading. It decides on the header button
  // and on the button of the empty state alike.
  const { hasAccess: mayCreate } = usePermissionGuard({ access: 'promotions.discounts.create' });
  // The subject has two meanings: a record is edited, and null starts a new discount.
  const editor = useDialogFor<DiscountRecord | null>();
  // No null here, so a truthy subject is enough to know that there is something to delete.
  const deleting = useDialogFor<DiscountRecord>();
  // Held by the page, so the state of the deletion outlives the dialog, which is unmounted once
  // there is no subject.
  const deletion = useDeleteDiscount();
  // Wrapped so that the click event isn't passed on as the subject of the editor.
  const create = () => editor.show(null);

  // The editor gets the rule twice: as it was when opened, and as the query has it now, found by
  // id. For a new discount the subject has no id, so nothing is found and current is undefined.
  return (
    <Page>
      <PageHeader
        {...BACK_TO_PROMOTIONS}
        title="Cupones y Descuentos"
        subtitle="Gestiona promociones y códigos de descuento"
        actions={mayCreate ? [{ label: 'Nuevo Cupón', icon: <Plus aria-hidden />, onClick: create }] : []}
      />
      <Alert title="¿Cómo funcionan los cupones?">
        Los clientes pueden ingresar un código de cupón durante el checkout para recibir un descuento. Puedes crear
        cupones con porcentaje o monto fijo, establecer fechas de validez y limitar el número de usos.
      </Alert>
      <OfferCards
        read={rules}
        failureTitle="Error al cargar descuentos:"
        empty={
          <EmptyStateCard
            icon={<TicketPercent />}
            title="Sin cupones"
            description="Crea tu primer cupón de descuento para atraer más clientes."
            actionButton={mayCreate ? { label: 'Crear Primer Cupón', onClick: create } : undefined}
          />
        }
      >
        {(rule) => (
          <DiscountCard
            key={rule.id}
            rule={rule}
            today={today}
            zone={zone}
            onEdit={editor.show}
            onDelete={deleting.show}
          />
        )}
      </OfferCards>
      <AppliedDiscountsHistory />
      <DiscountEditorDialog
        key={editor.key}
        {...editor.dialog}
        rule={editor.subject}
        current={rules.data?.find(({ id }) => id === editor.subject?.id)}
      />
      {deleting.subject && (
        <DeleteOfferDialog
          {...deleting.dialog}
          offer={deleting.subject}
          deletion={deletion}
          title="¿Eliminar cupón?"
          description="Esta acción no se puede deshacer. El cupón será eliminado y ya no podrá ser utilizado por los clientes."
        />
      )}
    </Page>
  );
}
