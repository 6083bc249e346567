/** Opens the turnstile for somebody who is no member, and records who it was. */
import { z } from 'zod';
import { useAuthStore } from '@/common/session/session';
import { Input } from '@/common/ui/fields/input';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { openByHand } from '@/features/access-control/public/open-by-hand';
import { OpeningFields, useDoors } from '@/features/access-control/public/opening-fields';

/**
 * The literal types let the schema accept exactly these texts. The first is preselected, and the
 * chosen text itself is sent as the reason.
 */
const VISITOR_ACCESS_REASONS = [
  'Proveedor o entrega',
  'Contratista o mantenimiento',
  'Visita autorizada',
  'Acompañante de un socio',
] as const;

/**
 * Trimming comes before the length check, so a name of spaces fails, and the submitted name has no
 * spaces around it.
 */
const schema = z.object({
  name: z.string().trim().min(1, 'Escribe el nombre de quien entra'),
  reason: z.enum(VISITOR_ACCESS_REASONS),
  deviceId: z.string(),
});

interface VisitorAccessDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function VisitorAccessDialog({ open, onOpenChange }: VisitorAccessDialogProps) {
  const actorUserId = useAuthStore((state) => state.user?.id);
  const { hasChoice, firstId, idOf } = useDoors();
  const form = useZodForm(schema, { name: '', reason: VISITOR_ACCESS_REASONS[0], deviceId: firstId });
  // Trims just as the schema does, so that the button is disabled for the same blank names the
  // schema would refuse.
  const isNamed = form.watch('name').trim() !== '';

  // Without a signed-in user nothing is requested, since the record has to say who opened the
  // turnstile.
  async function openTurnstile({ name, reason, deviceId }: z.output<typeof schema>) {
    if (!actorUserId) return false;
    // When there is no choice of door this is false, and spreading false adds nothing: the request
    // then has no deviceId at all, whatever the form holds.
    const door = hasChoice && { deviceId: idOf(deviceId) };
    const request = { visitorName: name, actorUserId, motivo: reason, ...door };
    // The request is passed as a function, so openByHand decides when it is sent and handles its
    // outcome.
    return openByHand(name, () => window.api!.accessControl.grantVisitorAccess(request));
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="narrow"
      title="Dar acceso a un visitante"
      description="Para quien no es socio: un proveedor, alguien de mantenimiento o una visita. Se abrirá el torniquete y la entrada quedará registrada con su nombre y el tuyo."
      submitLabel="Abrir torniquete"
      busyLabel="Abriendo…"
      disabledReason={!isNamed && 'Falta el nombre'}
      onSubmit={openTurnstile}
    >
      <FormField control={form.control} name="name" label="Nombre de quien entra">
        {(field) => <Input {...field} data-no-codes placeholder="Nombre y apellido" autoComplete="off" />}
      </FormField>
      <OpeningFields control={form.control} reasons={VISITOR_ACCESS_REASONS} asksForDoor={hasChoice} />
    </FormDialog>
  );
}
