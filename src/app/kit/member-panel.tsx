/** A side panel that shows one record beside the list. */
import { Button } from '@/common/ui/controls/button';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Status } from '@/common/ui/display/status';
import { Sheet, SheetBody, SheetContent, SheetFooter, SheetHeader, SheetTitle } from '@/common/ui/overlays/sheet';
import type { SampleMember } from './sample-members';

/**
 * The record is also the open flag: a member opens the panel and null closes it. The sheet's own
 * requests pass through onOpenChange, where openings are dropped and closings become onClose,
 * which leaves the parent to clear the record. The fields use ?. because they are evaluated even
 * while member is null. Without modal and backdrop the list beside the panel stays in reach.
 */
export const MemberPanel = ({ member, onClose }: { member: SampleMember | null; onClose: () => void }) => (
  <Sheet open={member !== null} onOpenChange={(open) => !open && onClose()} modal={false}>
    <SheetContent backdrop={false}>
      <SheetHeader>
        <SheetTitle>{member?.name}</SheetTitle>
        <Status tinted>{member?.status}</Status>
      </SheetHeader>
      <SheetBody className="py-0">
        <Facts>
          <Fact name="Folio">{member?.folio}</Fact>
          <Fact name="Teléfono">{member?.phone}</Fact>
          <Fact name="Plan">{member?.plan}</Fact>
          <Fact name="Vence">{member?.expires}</Fact>
          <Fact name="Última visita">{member?.lastVisit}</Fact>
          <Fact name="Adeudo">Sin adeudo</Fact>
        </Facts>
      </SheetBody>
      <SheetFooter>
        <Button variant="neutral" outline>
          Dar días
        </Button>
        <Button>Renovar</Button>
      </SheetFooter>
    </SheetContent>
  </Sheet>
);
