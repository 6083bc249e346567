/** Who has a birthday today, each with a shortcut to write to them. */
import { Bell, Gift } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { Read } from '@/common/async/read';
import { countOf } from '@/common/text/counts';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import type { BirthdayMember } from '@/features/members/records/public/reception-lists';
import { ReadFailure } from '../page/read-failure';
import { ReceptionList, ReceptionRow } from '../page/reception-list';
import { useMemberNotice, type WriteTo } from './member-notice-dialog';
import { birthdayNoticeSeed } from './notice-texts';

/**
 * Keeps the dialog beside the list and not inside it, and passes only `writeTo` down to the rows.
 */
export function BirthdaysList({ read }: { read: Read<BirthdayMember[]> }) {
  // The same permission is named here and on the button in each row; keep the two equal, or the
  // button and the dialog would follow different rules.
  const { writeTo, noticeDialog } = useMemberNotice('reception.birthdays.greet');
  // The dialog stays whatever becomes of the list: the greeting may still be written after midnight.
  return (
    <>
      <Birthdays read={read} writeTo={writeTo} />
      {noticeDialog}
    </>
  );
}

/**
 * The error comes first, then the missing answer, then the empty list, so 'No hay cumpleaños'
 * appears only after a read that worked.
 */
function Birthdays({ read, writeTo }: { read: Read<BirthdayMember[]>; writeTo: WriteTo }) {
  if (read.error) return <ReadFailure what="los cumpleaños" read={read} />;
  if (!read.data) return <LoadingSpinner text="Cargando cumpleaños..." className="py-10" />;
  if (read.data.length === 0) return <EmptyNotice icon={<Gift aria-hidden />} title="No hay cumpleaños para hoy" />;
  // The member's age feeds both the badge and the draft of the greeting. `writeTo` receives the
  // member together with that draft, so the dialog opens with a text already begun. Email and
  // phone are each left out when empty, and the congratulation in words gives way on narrow
  // screens while the button remains.
  return (
    <ReceptionList label="Cumpleaños">
      {read.data.map((member) => (
        <ReceptionRow
          key={member.id}
          lead={<Gift aria-hidden />}
          title={member.name}
          badges={<Badge color="purple">{countOf(member.age, 'año', 'años')}</Badge>}
          details={
            <>
              {member.email && <span>{member.email}</span>}
              {member.phone && <span>{member.phone}</span>}
            </>
          }
          end={
            <>
              <span className="text-sm text-accent-tone max-md:hidden">¡Feliz Cumpleaños!</span>
              <PermissionGuard access="reception.birthdays.greet">
                <IconButton
                  title="Escribir felicitación"
                  label={`Escribir felicitación a ${member.name}`}
                  icon={<Bell aria-hidden />}
                  onClick={() => writeTo(member, birthdayNoticeSeed(member.age))}
                />
              </PermissionGuard>
            </>
          }
        />
      ))}
    </ReceptionList>
  );
}
