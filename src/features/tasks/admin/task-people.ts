/** The people to whom tasks can be given. Only the server knows who they are, so without internet there are none. */
import { personFullName } from '@/common/people/person-name';
import { useUsersList } from '@/features/people/users/public/user-roles';

export interface TaskPerson {
  id: string;
  name: string;
  email: string;
}

const EVERYBODY = {};

export function useTaskPeople(): TaskPerson[] {
  const { data } = useUsersList(EVERYBODY);
  const people = data?.success ? data.data.data : [];
  return people.map((person) => ({ id: person.id, name: personFullName(person), email: person.email ?? '' }));
}
