/** Asks for the maintenance of one or several machines, and tells the technician. It also works offline. */
import { MessageCircle, Send } from 'lucide-react';
import { useRef } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type Cents, fromCents } from '@/common/money/cents';
import {
  ETIQUETAS_DE_PRIORIDAD,
  PISTAS_DE_PRIORIDAD,
  type PrioridadDeOrden,
  PRIORIDADES_DE_ORDEN,
} from '@/common/rules/orders/priority';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import { Label, OptionalMark } from '@/common/ui/fields/label';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { PhotoList, usePhotoChooser } from '../orders/photos/photo-picker';
import { AYUDA_DE_TEXTO_LIBRE } from '../orders/records/order-texts';
import type { MaintenanceType } from '../orders/records/orders-local-service';
import type { MaintenanceRequestTarget } from '../orders/request/request-message';
import { useSendRequest } from '../orders/request/use-send-request';
import { type MaintenanceProvider, useMaintenanceProviders } from '../providers/providers';

export type { MaintenanceRequestTarget } from '../orders/request/request-message';

/**
 * Collects the type, priority, provider, comment, photos and estimate for one or several machines
 * and hands them to useSendRequest, which does the registering and the notice. The chosen provider
 * steers the form: one with the portal turns the main button into an assignment and offers
 * WhatsApp as an extra, while any other makes the notice the main action and adds a button that
 * just registers. Photos are offered for a single machine, and the estimate to users who may read
 * costs.
 */
const TIPOS_DE_MANTENIMIENTO = [
  { key: 'CORRECTIVE', label: 'Correctivo', hint: 'Algo se descompuso' },
  { key: 'PREVENTIVE', label: 'Preventivo', hint: 'Toca por calendario' },
] as const;

/**
 * Follows the hint of the chosen priority, with the same words for each of them.
 */
const RESPONSE_HINT =
  'Decide en cuánto tiempo se pinta en ámbar y en rojo si el técnico no la atiende (Configuración de sucursal → Proveedores).';

/**
 * z.custom has no check here, so those fields hold whatever the controls set and their types serve
 * the compiler alone. An empty provider or comment passes too, since a request may be registered
 * without them.
 */
const schema = z.object({
  type: z.custom<MaintenanceType>(),
  priority: z.custom<PrioridadDeOrden>(),
  providerId: z.string(),
  comment: z.string(),
  photos: z.custom<readonly File[]>(),
  estimate: z.custom<Cents | null>(),
  alsoByWhatsApp: z.boolean(),
});

/**
 * An empty providerId stands for no provider, and a null estimate for no amount.
 */
const EMPTY: z.input<typeof schema> = {
  type: 'CORRECTIVE',
  priority: 'NORMAL',
  providerId: '',
  comment: '',
  photos: [],
  estimate: null,
  alsoByWhatsApp: false,
};

/**
 * A phone made of spaces counts as none, because it is trimmed before the test.
 */
const isReachable = ({ isActive, phone }: MaintenanceProvider) => isActive && Boolean(phone?.trim());

/**
 * Empty parts drop out: a provider with a portal but without company or specialty reads as the
 * name, then "con portal".
 */
const providerLabel = ({ name, company, specialty, userId }: MaintenanceProvider) =>
  [name, company, specialty, userId && 'con portal'].filter(Boolean).join(' · ');

/**
 * Warns without blocking. Null means that no alert is drawn; of three machines with one open
 * order, the singular text is used, and with two the text starts with the count.
 */
function openOrdersText(targets: readonly MaintenanceRequestTarget[]): string | null {
  const count = targets.filter(({ hasOpenOrder }) => hasOpenOrder).length;
  if (count === 0) return null;
  return count === 1
    ? 'Un equipo ya tiene una orden abierta; se creará otra.'
    : `${count} equipos ya tienen una orden abierta; se creará otra para cada uno.`;
}

interface RequestMaintenanceDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** In the order in which they were chosen. */
  targets: readonly MaintenanceRequestTarget[];
}

/**
 * With no targets the dialog takes the form for a single machine, asks to select one and disables
 * both submit buttons.
 */
export function RequestMaintenanceDialog({ open, onOpenChange, targets }: RequestMaintenanceDialogProps) {
  // Providers are read just while the dialog is open.
  const providers = useMaintenanceProviders({ enabled: open });
  // Decides both whether the estimate field is drawn and whether its value is sent.
  const seesCosts = usePermissionGuard({ module: 'maintenance_costs', permissionLevel: 'read' }).hasAccess;
  const network = useOnlineOnlyAction();
  const request = useSendRequest(useGymTimeZone());
  const form = useZodForm(schema, EMPTY);
  const { control, setValue, isBusy } = form;
  // The values arrive by position, so the names below must keep the order of the variables on the
  // left.
  const [type, priority, providerId, photos, alsoByWhatsApp] = useWatch({
    control,
    name: ['type', 'priority', 'providerId', 'photos', 'alsoByWhatsApp'],
  });
  // "Sólo registrar" submits the form too.
  const wasOnlyRegister = useRef(false);

  const isMultiple = targets.length > 1;
  // Empty while the providers load as well as when none is reachable; lacksProviders tells the two
  // apart.
  const offered = providers.data?.filter(isReachable) ?? [];
  // Looked up among the offered ones, so a chosen provider who is no longer active or has no phone
  // counts as not chosen, and the main button is disabled.
  const provider = offered.find(({ id }) => id === providerId) ?? null;
  const hasPortal = Boolean(provider?.userId);
  // Stays false until the list has arrived, so the screen doesn't say that there are no providers
  // while it is still loading.
  const lacksProviders = providers.data !== undefined && offered.length === 0;
  const chooser = usePhotoChooser({ photos, onChange: (next) => setValue('photos', next), what: 'solicitud' });
  // Photos need the network and the order does not, so being offline holds back the request only
  // if a photo is attached. Removing the photos frees it again.
  const photosWait = !isMultiple && photos.length > 0 && network.blocked;

  // Explains why the main button is disabled, so it has nothing to say once a provider is chosen.
  function hint() {
    if (provider) return undefined;
    return lacksProviders
      ? 'Sin proveedores con teléfono no se puede avisar.'
      : 'Elige un proveedor para avisarle por WhatsApp.';
  }

  // Forgets on closing, not on opening: what the request hook remembers must last between presses
  // in the same open dialog, so that a retry goes on after the orders already registered.
  function close(next: boolean) {
    if (!next) request.forget();
    onOpenChange(next);
  }

  function send(values: z.output<typeof schema>) {
    // With the portal the checkbox decides. Without it the button does: the main one notifies,
    // "Sólo registrar" does not.
    const notify = hasPortal ? values.alsoByWhatsApp : !wasOnlyRegister.current;
    // Cleared as soon as it is read; otherwise a later press of the main button would also go
    // without a notice.
    wasOnlyRegister.current = false;
    // The form holds cents and the request takes the converted amount. Zero is falsy and so goes
    // as null, like an empty field.
    const estimate = seesCosts && values.estimate ? fromCents(values.estimate) : null;
    // The estimate must come after the spread, or the amount in cents from the form would replace
    // the converted one.
    return request.send(targets, { ...values, provider, estimate, notify });
  }

  // No provider and a provider without the portal share the first label. With the portal, the
  // checkbox changes the label, and the icon follows the same condition.
  const submitLabel = () => {
    if (!hasPortal) return 'Registrar y avisar';
    return alsoByWhatsApp ? 'Registrar, asignar y avisar' : 'Registrar y asignar';
  };
  const openOrders = openOrdersText(targets);
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={close}
      title={isMultiple ? `Solicitar mantenimiento · ${targets.length} equipos` : 'Solicitar mantenimiento'}
      description={
        isMultiple
          ? 'Se creará una orden por equipo y un solo aviso con todos.'
          : (targets[0]?.name ?? 'Selecciona un equipo')
      }
      submitLabel={submitLabel()}
      submitIcon={hasPortal && !alsoByWhatsApp ? <Send aria-hidden /> : <MessageCircle aria-hidden />}
      variant={hasPortal ? 'primary' : 'success'}
      submitDisabled={!provider || targets.length === 0}
      disabledReason={photosWait && `${network.reason} Las fotos se suben con internet: quítalas o espera.`}
      hint={hint()}
      otherActions={
        !hasPortal && (
          <Button
            type="submit"
            variant="neutral"
            disabled={isBusy || photosWait || targets.length === 0}
            onClick={() => (wasOnlyRegister.current = true)}
          >
            Sólo registrar
          </Button>
        )
      }
      onSubmit={send}
    >
      {isMultiple && (
        <ul className="col-span-full mb-2 flex flex-wrap gap-1.5">
          {targets.map(({ id, name, hasOpenOrder }) => (
            <li key={id}>
              <Badge>{hasOpenOrder ? `${name} · ya solicitado` : name}</Badge>
            </li>
          ))}
        </ul>
      )}
      {openOrders && (
        <Alert kind="warning" className="col-span-full mb-3">
          {openOrders}
        </Alert>
      )}
      <div className="flex flex-col gap-1">
        <Label>Tipo</Label>
        <ToggleGroup
          label="Tipo"
          options={TIPOS_DE_MANTENIMIENTO}
          isPressed={(key) => key === type}
          onPress={(key) => setValue('type', key)}
        />
        <p className="min-h-4 text-xs text-secondary">{TIPOS_DE_MANTENIMIENTO.find(({ key }) => key === type)?.hint}</p>
      </div>
      <div className="flex flex-col gap-1">
        <Label>Prioridad</Label>
        <ToggleGroup
          label="Prioridad"
          options={PRIORIDADES_DE_ORDEN.map((key) => ({ key, label: ETIQUETAS_DE_PRIORIDAD[key] }))}
          isPressed={(key) => key === priority}
          onPress={(key) => setValue('priority', key)}
        />
      </div>
      <p className="col-span-full mb-2 text-xs text-secondary">
        {PISTAS_DE_PRIORIDAD[priority]}. {RESPONSE_HINT}
      </p>
      <FormField
        control={control}
        name="providerId"
        label="Proveedor"
        optional
        className="col-span-full"
        error={providers.error?.message}
        hint={
          (lacksProviders && 'Da de alta un proveedor con teléfono para poder avisar por WhatsApp.') ||
          (hasPortal && 'Tiene portal: la orden le llega ahí y a su correo, con las fotos.')
        }
      >
        {({ onChange, disabled, ...field }) => (
          <SelectField
            {...field}
            onValueChange={onChange}
            disabled={disabled || offered.length === 0}
            placeholder={lacksProviders ? 'No hay proveedores con teléfono' : 'Elige a quién avisar'}
          >
            {offered.map((one) => (
              <SelectItem key={one.id} value={one.id}>
                {providerLabel(one)}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField
        control={control}
        name="comment"
        label="¿Qué pasa con el equipo?"
        className="col-span-full"
        hint={`Esto es lo que leerá el técnico antes de venir. Sé concreto. ${AYUDA_DE_TEXTO_LIBRE}`}
      >
        {(field) => (
          <Textarea
            {...field}
            rows={3}
            maxLength={1000}
            placeholder="Ej. Se rompió la banda / la polea hace ruido / no enciende"
          />
        )}
      </FormField>
      {!isMultiple && (
        <div className="col-span-full mb-2 flex flex-col gap-1">
          <Label>
            Fotos de la falla
            <OptionalMark />
          </Label>
          <PhotoList
            photos={photos}
            onRemove={(photo) =>
              setValue(
                'photos',
                photos.filter((other) => other !== photo),
              )
            }
            disabled={isBusy}
            onAdd={{ open: chooser.open, disabled: network.blocked || isBusy }}
          />
          {chooser.input}
          <p className="text-xs text-secondary">
            {network.blocked
              ? 'Sin conexión las fotos no se pueden subir; la solicitud sí se registra.'
              : 'El técnico las ve antes de venir, en su portal.'}
          </p>
        </div>
      )}
      {seesCosts && (
        <FormField
          control={control}
          name="estimate"
          label={isMultiple ? 'Costo estimado de la visita' : 'Costo estimado'}
          optional
          className="col-span-full"
          hint={`${
            isMultiple
              ? `Lo que cotizó el técnico por los ${targets.length} equipos; se reparte entre las órdenes.`
              : 'Lo que cotizó el técnico.'
          } No se registra como gasto: al completar la orden lo confirmas o lo corriges.`}
        >
          {(field) => <MoneyInput {...field} />}
        </FormField>
      )}
      {hasPortal && (
        <LabeledCheckbox
          className="col-span-full"
          checked={alsoByWhatsApp}
          onCheckedChange={(checked) => setValue('alsoByWhatsApp', checked)}
          label="Avisar también por WhatsApp (con el enlace a la orden)"
        />
      )}
    </FormDialog>
  );
}
