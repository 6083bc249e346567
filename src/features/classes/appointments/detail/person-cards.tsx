/** The two people of an appointment, on its own page and where it is edited. */
import type { ReactNode } from 'react';
import { MemberAvatar } from '@/common/people/member-avatar';
import { initialsOf } from '@/common/people/person-name';
import { specialtyLabel } from '@/common/rules/classes/type-labels';
import { Avatar } from '@/common/ui/display/avatar';
import type { Appointment } from '../public/appointment-reads';

interface PersonLineProps {
  avatar: ReactNode;
  /**
   * Accepts elements as well as text, so a caller can put a link or a badge inside the name line.
   */
  name: ReactNode;
  children?: ReactNode;
}

/**
 * The min-w-0 is what lets a long name be cut: a flex child otherwise refuses to shrink below its
 * content, and truncate would have no effect.
 */
const PersonLine = ({ avatar, name, children }: PersonLineProps) => (
  <div className="flex items-center gap-3">
    {avatar}
    <div className="min-w-0 flex-1">
      <p className="truncate text-base font-medium">{name}</p>
      <div className="flex flex-wrap gap-x-3 text-sm text-secondary">{children}</div>
    </div>
  </div>
);

const LARGE = 'size-11 text-sm';

interface ClientLineProps {
  appointment: Appointment;
  name?: ReactNode;
  children?: ReactNode;
}

/**
 * A name that was passed replaces only the text. The avatar takes its initials from clientName
 * either way. Without a clientName the initials end as '?' and the text as 'Cliente'.
 */
export const ClientLine = ({ appointment: { clientName, user }, name, children }: ClientLineProps) => (
  <PersonLine
    avatar={
      <MemberAvatar
        foto={user.profilePictureUrl}
        nombre={clientName}
        iniciales={initialsOf(clientName) || '?'}
        className={LARGE}
      />
    }
    name={name ?? (clientName || 'Cliente')}
  >
    {children}
  </PersonLine>
);

/**
 * The default turns a missing specialistName into '', so initialsOf gets a text. That empty text
 * then ends as '?' in the avatar and 'Especialista' in the name.
 */
export const SpecialistLine = ({
  appointment: { specialistName = '', specialist, branchName },
}: {
  appointment: Appointment;
}) => (
  <PersonLine
    avatar={<Avatar initials={initialsOf(specialistName) || '?'} className={LARGE} />}
    name={specialistName || 'Especialista'}
  >
    {specialist && <span>{specialtyLabel(specialist.specialty)}</span>}
    {branchName && <span>{branchName}</span>}
  </PersonLine>
);
