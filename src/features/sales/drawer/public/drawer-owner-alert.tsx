/** Where money enters or leaves the open drawer: says whose it is, unless it is the user's own. */
import { Alert } from '@/common/ui/feedback/alert';

interface DrawerOwnerAlertProps {
  /** From `colleagueOf`. */
  owner: string | null;
  money: 'enters' | 'leaves';
}

export const DrawerOwnerAlert = ({ owner, money }: DrawerOwnerAlertProps) =>
  owner && (
    <Alert kind="warning" className="col-span-full mb-3">
      El turno abierto es de {owner}:{' '}
      {money === 'enters'
        ? 'lo que cobres aparece en su corte, y el efectivo entra en su cajón.'
        : 'el dinero sale de su cajón y aparece en su corte.'}
    </Alert>
  );
