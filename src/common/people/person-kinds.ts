/** The kinds of relationship that a person can have with the gym, and the badge of each. */
export type UserKind = 'member' | 'employee' | 'specialist' | 'instructor' | 'provider' | 'client';

/** In the order in which they are shown; `className` colours the badge. */
export const USER_KIND_BADGES: Readonly<Record<UserKind, { label: string; className: string }>> = {
  member: { label: 'Socio', className: 'bg-tint text-success' },
  employee: { label: 'Empleado', className: 'bg-tint text-info' },
  specialist: { label: 'Especialista', className: 'bg-tint text-help' },
  instructor: { label: 'Instructor', className: 'bg-tint text-warning' },
  provider: { label: 'Proveedor', className: 'bg-tint text-secondary' },
  client: { label: 'Cliente', className: 'border-line-strong bg-transparent text-secondary' },
};

interface PersonFlags {
  isMember?: boolean;
  isEmployee?: boolean;
  isSpecialist?: boolean;
  isInstructor?: boolean;
  isProvider?: boolean;
}

/** A person of none of the other kinds is a client. */
export function userKinds(person: PersonFlags): UserKind[] {
  const kinds = [
    person.isMember && 'member',
    person.isEmployee && 'employee',
    person.isSpecialist && 'specialist',
    person.isInstructor && 'instructor',
    person.isProvider && 'provider',
  ].filter((kind) => kind !== false && kind !== undefined) as UserKind[];
  return kinds.length > 0 ? kinds : ['client'];
}

export const primaryUserKind = (person: PersonFlags): UserKind => userKinds(person)[0]!;
