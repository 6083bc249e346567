/** From the search for people to the registration of somebody whom it didn't find, and back. */
import { personFullName } from '@/common/people/person-name';
import { splitFullName } from '@/features/members/records/public/member-record';
import type { SelectedPerson } from '@/features/people/picker/public/user-autocomplete';
import type { QuickRegistration, QuickUser } from '../use-quick-registration';

/** What was searched for, as the first values of the registration. */
export function searchedPerson(searched: string): Partial<QuickRegistration> {
  const text = searched.trim().replace(/\s+/g, ' ');
  if (text.includes('@')) return { email: text };
  if (/^[\d\s()+-]+$/.test(text)) return { phone: text };
  const { firstName, lastName } = splitFullName(text);
  return { name: firstName, lastName };
}

/** Somebody whom the gym knew already may be a member, whose plan then counts. */
export const registeredPerson = (user: QuickUser): SelectedPerson => ({
  userId: user.id,
  ...(user.memberId && { memberId: user.memberId }),
  name: personFullName(user),
  ...(user.email && { email: user.email }),
  ...(user.phone && { phone: user.phone }),
  isMember: user.memberId !== null,
  isEmployee: false,
  isSpecialist: false,
  isInstructor: false,
});
