/** Somebody has this e-mail or phone already: is it the same person? */
import type { ReactNode } from 'react';
import { personFullName } from '@/common/people/person-name';
import { Button } from '@/common/ui/controls/button';
import { Avatar } from '@/common/ui/display/avatar';
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@/common/ui/overlays/dialog';
import { SelfOpeningDialog, type SelfOpeningDialogProps } from '@/common/ui/overlays/self-opening-dialog';
import { nameInitials } from '@/features/people/picker/public/person-texts';
import { EmployeeBadge } from '@/features/people/picker/public/user-autocomplete';
import type { UserExistsCheck } from './use-user-identity-section';

/**
 * Open state and focus target go straight to SelfOpeningDialog, and nothing is remembered here.
 * The two buttons call onUseExisting or onUseDifferent and don't touch onOpenChange, so the owner
 * has to set open to false as part of handling either answer.
 */
export interface ExistingUserDialogProps extends Pick<SelfOpeningDialogProps, 'open' | 'onOpenChange' | 'finalFocus'> {
  /**
   * Null, or a result without a user, leaves out the card of the found person; the question and
   * both buttons still appear.
   */
  userData: UserExistsCheck | null;
  /** The e-mail or phone that was typed. */
  identifier: string;
  /**
   * Picks the wording in two places, the default description and the button that refuses the
   * account, so it has to match the kind of text in identifier.
   */
  identifierType: 'email' | 'phone';
  onUseExisting: () => void;
  onUseDifferent: () => void;
  title?: ReactNode;
  description?: ReactNode;
}

/**
 * A title falls back to the default on undefined alone, so null gives an empty heading. The
 * description falls back on null as well, because it goes through ??.
 */
export function ExistingUserDialog(props: ExistingUserDialogProps) {
  const { open, onOpenChange, finalFocus, userData, identifierType, title = 'Usuario Existente Detectado' } = props;
  const description = props.description ?? (
    <>
      El {identifierType === 'email' ? 'correo electrónico' : 'teléfono'}{' '}
      <strong className="font-semibold text-main">{props.identifier}</strong> ya está registrado en el sistema.
    </>
  );
  return (
    // The answer comes while the next field is being typed in.
    <SelfOpeningDialog open={open} onOpenChange={onOpenChange} finalFocus={finalFocus}>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{description}</DialogDescription>
      </DialogHeader>
      {userData?.user && <FoundUser found={userData} name={personFullName(userData.user)} />}
      <p>¿Deseas vincular a esta cuenta existente, o prefieres usar datos diferentes?</p>
      <DialogFooter>
        <Button variant="neutral" onClick={props.onUseDifferent}>
          {identifierType === 'email' ? 'Usar otro correo' : 'Usar otro teléfono'}
        </Button>
        <Button onClick={props.onUseExisting}>Usar cuenta existente</Button>
      </DialogFooter>
    </SelfOpeningDialog>
  );
}

/**
 * The name comes in already joined, so the initials and the printed name are taken from the same
 * string. A position is printed inside the employee line, so one that arrives without isEmployee
 * stays hidden.
 */
const FoundUser = ({ found, name }: { found: UserExistsCheck; name: string }) => (
  <div className="flex items-center gap-3 rounded-control border border-line bg-recessed px-3 py-2.5">
    <Avatar initials={nameInitials(name)} className="size-9" />
    <div className="min-w-0 flex-1">
      <p className="truncate font-medium">{name}</p>
      <p className="truncate text-sm text-secondary">{found.user?.email}</p>
      {found.isEmployee && (
        <p className="mt-1 flex flex-wrap items-center gap-1.5 text-sm">
          Este usuario es un empleado activo <EmployeeBadge />
          {found.employeePosition && <span className="text-secondary">Puesto: {found.employeePosition}</span>}
        </p>
      )}
    </div>
  </div>
);
