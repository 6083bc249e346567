/** What is sold without looking it up: a visit, a top-up or a membership, by its button or by Alt and its letter. */
import { Medal, Smartphone, Ticket } from 'lucide-react';
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { Button } from '@/common/ui/controls/button';
import { useAltKeys } from '@/common/ui/hooks/use-alt-keys';
import { PhoneTopupDialog } from './phone-topup-dialog';
import type { Selling } from './use-selling';

interface QuickSalesProps {
  selling: Selling;
  /**
   * Gates the button and the Alt+R shortcut alike, so the two can't disagree.
   */
  sellsTopups: boolean;
  isCharging: boolean;
  onChooseMembership: () => void;
}

export function QuickSales({ selling, sellsTopups, isCharging, onChooseMembership }: QuickSalesProps) {
  const [isToppingUp, setIsToppingUp] = useState(false);
  const { hasAccess: maySell } = usePermissionGuard({ access: 'sales.pos' });

  const addVisit = () => void selling.addVisitLine();
  // The dialog isn't opened here directly: openForSale receives the opening as a callback,
  // together with the words that name the action. The membership line works the same way, but its
  // callback belongs to the parent.
  const openTopup = () => void selling.openForSale('agregar recargas', () => setIsToppingUp(true));
  const openMemberships = () => void selling.openForSale('agregar membresías', onChooseMembership);
  // A disabled fieldset stops clicks but not shortcuts, so a running charge has to empty the key
  // map as well. Without top-ups the spread of false adds nothing, which leaves V and M.
  useAltKeys(maySell && !isCharging ? { V: addVisit, ...(sellsTopups && { R: openTopup }), M: openMemberships } : {});

  // Comes after the hooks, which React needs in the same order on each render, even when nothing
  // is shown.
  if (!maySell) return null;
  return (
    <>
      <fieldset disabled={isCharging} aria-busy={isCharging} className="flex gap-2">
        <Button variant="neutral" icon={<Ticket aria-hidden />} aria-keyshortcuts="Alt+V" onClick={addVisit}>
          Visita
        </Button>
        {sellsTopups && (
          <Button variant="neutral" icon={<Smartphone aria-hidden />} aria-keyshortcuts="Alt+R" onClick={openTopup}>
            Recarga
          </Button>
        )}
        <Button
          variant="neutral"
          icon={<Medal aria-hidden />}
          aria-label="Agregar Membresía"
          aria-keyshortcuts="Alt+M"
          onClick={openMemberships}
        >
          Membresía
        </Button>
      </fieldset>
      <PhoneTopupDialog open={isToppingUp} onOpenChange={setIsToppingUp} onAdd={selling.addTopup} />
    </>
  );
}
