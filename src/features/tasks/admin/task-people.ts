/** The people to whom tasks can be given. Only the server knows who they are, so without internet there are none. */
import { personFullName } from '@/common/people/person-name';
import { useUsersList } from '@/features/people/users/public/user-roles';

const EVERYBODY = {};

export function useTaskPeople() {
  const { data } = useUsersList(EVERYBODY);
  const people = data?.success ? data.data.data : [];
  return {
    people: people.map((person) => ({
      id: person.id,
      name: personFullName(person),
      email: person.email ?? '',
    })),
    /** Why a picker offers nobody. */
    emptyMessage: data?.success === false ? 'No se pudieron leer los usuarios.' : undefined,
  };
}
