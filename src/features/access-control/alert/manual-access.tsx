/** Lets a refused member in by hand, with a reason that is recorded under the operator's name. */
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { isDesktopApp } from '@/common/desktop-app';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { AccessEvent } from '@main/bridge/types/door.types';
import { openByHand } from '../public/open-by-hand';
import { OpeningFields, useDoors } from '../public/opening-fields';

const MANUAL_ACCESS_REASONS = [
  'El lector no reconoció su huella',
  'Su credencial está desincronizada con el terminal',
  'Proveedor o servicio',
  'Visita autorizada',
] as const;

/**
 * The detail is trimmed here, so one made of spaces reaches grant as an empty string and adds
 * nothing to the reason. The door is checked only as text, because it is among the values even
 * when the form doesn't ask for it.
 */
const schema = z.object({ reason: z.enum(MANUAL_ACCESS_REASONS), detail: z.string().trim(), deviceId: z.string() });

/**
 * Renders nothing without the desktop app, the permission or a user id in the session. The hooks
 * stand before that return, since React needs them to run in the same order on every render.
 */
export function ManualAccessButton({ onClick }: { onClick: () => void }) {
  const { hasAccess } = usePermissionGuard({ access: 'reception.access.manual_access' });
  const actorUserId = useAuthStore((state) => state.user?.id);
  if (!isDesktopApp() || !hasAccess || !actorUserId) return null;
  return (
    <Button variant="neutral" outline onClick={onClick}>
      Dar acceso
    </Button>
  );
}

interface ManualAccessDialogProps extends Pick<AccessEvent, 'memberId' | 'memberName'> {
  /** The terminal at which the person stands, or "unknown". */
  deviceId: string;
  actorUserId: string;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onGranted: () => void;
}

export function ManualAccessDialog(props: ManualAccessDialogProps) {
  const { memberId, memberName, deviceId, actorUserId, open, onOpenChange, onGranted } = props;
  const { hasChoice, firstId, idOf } = useDoors();
  const isDoorUnknown = deviceId === 'unknown';
  // A known terminal is taken as it is. The question appears only when the terminal is unknown and
  // useDoors reports a choice.
  const asksForDoor = isDoorUnknown && hasChoice;
  const form = useZodForm(schema, { reason: MANUAL_ACCESS_REASONS[0], detail: '', deviceId: firstId });

  function grant({ reason, detail, deviceId: chosenId }: z.output<typeof schema>) {
    // At most one of the two spreads adds a deviceId, because asksForDoor implies an unknown door.
    // With an unknown door and no choice the key is left out altogether. The reason "Visita
    // autorizada" with the detail "plomero" gives the motivo "Visita autorizada — plomero".
    const request = {
      memberId,
      actorUserId,
      motivo: detail ? `${reason} — ${detail}` : reason,
      ...(!isDoorUnknown && { deviceId }),
      ...(asksForDoor && { deviceId: idOf(chosenId) }),
    };
    // Handed over as a function, so nothing is sent until openByHand calls it. The assertion on
    // window.api relies on the desktop app, which ManualAccessButton checks before it renders.
    return openByHand(memberName, () => window.api!.accessControl.grantManualAccess(request));
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="narrow"
      keepValues
      title={`Dar acceso a ${memberName}`}
      description="Se abrirá el torniquete y la entrada quedará registrada con tu nombre y el motivo."
      submitLabel="Abrir torniquete"
      busyLabel="Abriendo…"
      onSubmit={grant}
      onSaved={onGranted}
    >
      <OpeningFields control={form.control} reasons={MANUAL_ACCESS_REASONS} asksForDoor={asksForDoor} />
      <FormField control={form.control} name="detail" label="Detalle (opcional)">
        {(field) => <Textarea {...field} rows={2} placeholder="Cualquier cosa que ayude a entender esta entrada" />}
      </FormField>
    </FormDialog>
  );
}
