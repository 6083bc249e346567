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

/** Whoever was registered at the counter is a person here, member or not. */
export const registeredPerson = (user: QuickUser): SelectedPerson => ({
  userId: user.id,
  name: personFullName(user),
  ...(user.email && { email: user.email }),
  ...(user.phone && { phone: user.phone }),
  isMember: false,
  isEmployee: false,
  isSpecialist: false,
  isInstructor: false,
});
