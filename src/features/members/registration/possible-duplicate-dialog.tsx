/** The gym knows somebody with this phone or name: is it the same person? */
import { primaryUserKind } from '@/common/people/person-kinds';
import { personFullName } from '@/common/people/person-name';
import { Button } from '@/common/ui/controls/button';
import { Avatar } from '@/common/ui/display/avatar';
import {
  Dialog,
  DialogCancel,
  DialogContent,
  type DialogContentProps,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { nameInitials } from '@/features/people/picker/public/person-texts';
import { KindBadge } from '@/features/people/picker/public/user-autocomplete';
import type { SimilarUser } from './similar-users';

/**
 * Lists the people who may be the one being registered and reports the answer to the caller.
 * Picking a row passes that candidate on, the main button insists on a new person, and cancelling
 * leads back to the data through onOpenChange. The dialog keeps no state and saves nothing itself.
 */
interface PossibleDuplicateDialogProps extends Pick<DialogContentProps, 'finalFocus'> {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  candidates: readonly SimilarUser[];
  onUseExisting: (candidate: SimilarUser) => void;
  /**
   * Neither this answer nor the choice of a candidate closes the dialog from here. The caller has
   * to set open to false once it has dealt with the answer.
   */
  onCreateAnyway: () => void;
}

export function PossibleDuplicateDialog(props: PossibleDuplicateDialogProps) {
  const { open, onOpenChange, candidates, onUseExisting, onCreateAnyway } = props;
  // One match by phone decides the wording for the whole list: if one of two candidates matched by
  // phone, the description says 'teléfono'. It says 'nombre' only if none did.
  const isSamePhone = candidates.some(({ matchedBy }) => matchedBy === 'phone');
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent finalFocus={props.finalFocus} size="narrow">
        <DialogHeader>
          <DialogTitle>Posible duplicado</DialogTitle>
          <DialogDescription>
            Ya hay alguien registrado con este {isSamePhone ? 'teléfono' : 'nombre'}:
          </DialogDescription>
        </DialogHeader>
        <ul className="flex flex-col gap-2">
          {candidates.map((candidate) => (
            <li key={candidate.userId}>
              <CandidateButton candidate={candidate} onClick={() => onUseExisting(candidate)} />
            </li>
          ))}
        </ul>
        <p>Selecciona a la persona si es la misma, o continúa si de verdad se trata de alguien distinto.</p>
        <DialogFooter>
          <DialogCancel>Volver a los datos</DialogCancel>
          <Button onClick={onCreateAnyway}>Crear de todos modos</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * The whole row is one button, and its explicit type keeps a click from submitting a form around
 * it. Email and phone are left out when empty. The note about the same phone belongs to the single
 * candidate, so in a mixed list it shows whom the description is about.
 */
function CandidateButton({ candidate, onClick }: { candidate: SimilarUser; onClick: () => void }) {
  // Built once, so that the initials and the name shown can't differ.
  const name = personFullName(candidate);
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex w-full items-center gap-3 rounded-control border border-line bg-recessed px-3 py-2 text-left hover:bg-hovered"
    >
      <Avatar initials={nameInitials(name)} className="size-9" />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{name}</span>
        {candidate.email && <span className="block truncate text-sm text-secondary">{candidate.email}</span>}
        {candidate.phone && (
          <span className="block truncate text-sm text-secondary">
            {candidate.phone}
            {candidate.matchedBy === 'phone' && ' · mismo teléfono'}
          </span>
        )}
      </span>
      <KindBadge kind={primaryUserKind(candidate)} />
    </button>
  );
}
