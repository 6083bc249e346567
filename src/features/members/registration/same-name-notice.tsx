/** Whoever comes back with another phone isn't recognised by it: only their name tells that the gym knows them. */
import { personFullName } from '@/common/people/person-name';
import { useReport } from '@/common/replica/use-report';
import { Alert } from '@/common/ui/feedback/alert';
import { useDebouncedValue } from '@/common/ui/hooks/use-debounced-value';
import { contactLine } from '@/features/people/picker/public/person-texts';
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { findSimilarUsers } from './similar-users';

/**
 * Long enough that a name typed without pausing leads to one search and not to one for each
 * letter.
 */
const TYPING_PAUSE_MS = 300;

/** Stops nobody: two people may have the same name. */
export function SameNameNotice({ name }: { name: string }) {
  // Trimmed before the delay, so a space at the end doesn't count as a new name.
  const typed = useDebouncedValue(name.trim(), TYPING_PAUSE_MS);
  // The empty phone makes this a search by name alone. It waits for a space inside the name: 'ana'
  // searches nothing, 'ana vega' does. Both tables are listed because the membership shown comes
  // from members and the rest from users.
  const { data: people = [] } = useReport(['users', 'sameName', typed], () => findSimilarUsers('', typed), {
    tables: [users, members],
    enabled: typed.includes(' '),
  });
  // Also covers the time before the first answer, when the list falls back to empty.
  if (people.length === 0) return null;
  return (
    <Alert kind="warning" title="Ya hay alguien registrado con este nombre" className="mx-6 mb-4">
      <ul className="mb-1 font-medium">
        {people.map((person) => (
          <li key={person.userId}>
            {[personFullName(person), person.isMember && 'Socio', contactLine(person)].filter(Boolean).join(' · ')}
          </li>
        ))}
      </ul>
      Si es la misma persona, no la registres otra vez: escribe aquí el teléfono o el correo que ya tiene, o búscala en
      Socios.
    </Alert>
  );
}
