/** Picks a person of the gym by name, e-mail or phone: the client of a sale, the renter of a locker. */
import { UserPlus } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { PersonRow } from '@/common/people/people-search';
import { primaryUserKind, USER_KIND_BADGES, type UserKind, userKinds } from '@/common/people/person-kinds';
import { personFullName } from '@/common/people/person-name';
import { usePeopleSearch } from '@/common/people/use-people-search';
import { useGymContext } from '@/common/session/use-gym-context';
import { countOf } from '@/common/text/counts';
import { Avatar } from '@/common/ui/display/avatar';
import { Badge } from '@/common/ui/display/badge';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { SearchPicker, SHORTEST_SEARCH, useSearchText } from '@/common/ui/fields/search-picker';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { capitalizeName, contactLine, nameInitials, splitHighlight } from './person-texts';
import { detectEmployee, type EmployeeDetection } from './staff-discount';

/**
 * Serves both as the limit given to the search and as the count at which countText stops giving a
 * number: 19 people read as "19 resultados", but 20 read as "Primeros 20, afina la búsqueda",
 * because a full list may have been cut off.
 */
const USER_SEARCH_LIMIT = 20;

const NOBODY_FOUND = 'No se encontró a nadie con ese criterio';

/**
 * The optional fields are absent, not null, when nothing is known. The object's identity matters
 * too: UserAutocomplete ties the result of its staff lookup to this very object, so an equal copy
 * counts as a new choice and is looked up again.
 */
export interface SelectedPerson {
  userId: string;
  memberId?: string;
  employeeId?: string;
  specialistId?: string;
  instructorId?: string;
  /** Name and last name. */
  name: string;
  email?: string;
  phone?: string;
  isMember: boolean;
  isEmployee: boolean;
  isSpecialist: boolean;
  isInstructor: boolean;
  birthDate?: string;
  gender?: string;
  currentMembershipId?: string;
}

export type { EmployeeDetection };

export interface UserAutocompleteProps {
  value: SelectedPerson | null;
  onChange: (person: SelectedPerson | null) => void;
  /**
   * Passing this is what turns the staff lookup on. It is called after the lookup of each value,
   * whether picked here or given from outside, and with only `isEmployee: false` when the choice
   * is cleared.
   */
  onEmployeeDetected?: (detection: EmployeeDetection) => void;
  /** Offers to register who isn't found; receives what was typed. */
  onCreateNew?: (text: string) => void;
  placeholder?: string;
  className?: string;
  disabled?: boolean;
}

/**
 * Spreading a null or an empty string adds no key, so a person without a member record gets no
 * `memberId` at all. The four flags are copied as the search row has them; the lookup may later
 * correct `isEmployee` for display.
 */
function toSelectedPerson(person: PersonRow): SelectedPerson {
  return {
    userId: person.userId,
    name: personFullName(person),
    isMember: person.isMember,
    isEmployee: person.isEmployee,
    isSpecialist: person.isSpecialist,
    isInstructor: person.isInstructor,
    ...(person.memberId && { memberId: person.memberId }),
    ...(person.employeeId && { employeeId: person.employeeId }),
    ...(person.specialistId && { specialistId: person.specialistId }),
    ...(person.instructorId && { instructorId: person.instructorId }),
    ...(person.email && { email: person.email }),
    ...(person.phone && { phone: person.phone }),
    ...(person.birthDate && { birthDate: person.birthDate }),
    ...(person.gender && { gender: person.gender }),
    ...(person.currentMembershipId && { currentMembershipId: person.currentMembershipId }),
  };
}

export const KindBadge = ({ kind }: { kind: UserKind }) => (
  <Badge className={USER_KIND_BADGES[kind].className}>{USER_KIND_BADGES[kind].label}</Badge>
);

export const EmployeeBadge = () => <KindBadge kind="employee" />;

export function UserAutocomplete({
  value,
  onChange,
  onEmployeeDetected,
  onCreateNew,
  placeholder = 'Buscar por nombre, correo o teléfono...',
  className,
  disabled = false,
}: UserAutocompleteProps) {
  const { gymId } = useGymContext();
  const search = useSearchText();
  const { data, error, isLoading } = usePeopleSearch(search.settled, USER_SEARCH_LIMIT);
  // Judged by the text as typed and not by the settled one, so that emptying the field empties the
  // list at once, even if `data` still holds the rows of the last search.
  const people = (search.typed.trim() && data) || [];
  // The result is kept together with the person it was found for. After a change of `value` the
  // old result no longer matches and is ignored without having to be reset.
  const [detected, setDetected] = useState<{ person: SelectedPerson; isEmployee: boolean } | null>(null);
  const isReporting = onEmployeeDetected !== undefined;
  const isDetected = detected !== null && detected.person === value;
  // The spinner shows only for someone the value already marks as staff. Others are looked up as
  // well, but without a sign of it.
  const isDetecting = isReporting && value !== null && value.isEmployee && !isDetected;
  // For display the lookup wins over the flag in `value`: someone given as staff whose employment
  // is no longer active loses the badge. The caller's own object stays as it was.
  const chosen = isDetected ? { ...detected.person, isEmployee: detected.isEmployee } : value;
  // The effect below depends on this function, so its identity has to hold across renders;
  // otherwise a callback written inline by the parent would start a new lookup at each of its
  // renders.
  const report = useStableCallback((detection: EmployeeDetection) => onEmployeeDetected?.(detection));

  // Also for who was never picked here, as when the till opens again with the client of its cart.
  useEffect(() => {
    if (!isReporting || !value) return;
    let isCurrent = true;
    // There is no rejection to handle, since detectEmployee turns a failed read into an answer of
    // its own.
    void detectEmployee(value, gymId).then((detection) => {
      // The cleanup marks this run as outdated when the value or the gym changes or the field goes
      // away, so a slow answer for the previous person can't be reported over that of the next.
      if (!isCurrent) return;
      setDetected({ person: value, isEmployee: detection.isEmployee });
      report(detection);
    });
    return () => {
      isCurrent = false;
    };
  }, [isReporting, value, gymId, report]);

  // Makes no report itself: that follows from the effect, once the parent hands the picked person
  // back as `value`.
  const pick = (person: PersonRow) => {
    search.setTyped('');
    onChange(toSelectedPerson(person));
  };

  // Has to report here because the effect returns early on null. Without this the listener would
  // keep the previous person's discount.
  const clear = () => {
    onChange(null);
    report({ isEmployee: false });
  };

  const typed = search.typed.trim();
  const isSearch = typed.length >= SHORTEST_SEARCH;
  const options = people.map((person) => ({
    id: person.userId,
    content: <FoundPerson person={person} term={search.settled} />,
    onPick: () => pick(person),
  }));
  const newPerson = {
    id: 'new',
    content: (
      <>
        <UserPlus aria-hidden />
        Registrar a «{typed}»
      </>
    ),
    // `typed` is the trimmed text of this render, so it survives the emptying of the field just
    // before: " Eva Paz " is handed over as "Eva Paz".
    onPick: () => {
      search.setTyped('');
      onCreateNew?.(typed);
    },
    isOffer: true,
  };

  // The offer to register needs a long enough text, no rows and no error. A failed search doesn't
  // show that the person is missing, and registering them then could enter them twice.
  return (
    <SearchPicker
      text={search.typed}
      onTextChange={search.setTyped}
      isSearching={isLoading || search.isTyping}
      options={options.length === 0 && isSearch && !error && onCreateNew ? [newPerson] : options}
      emptyText={
        isSearch
          ? (error?.message ?? NOBODY_FOUND)
          : typed
            ? 'Escribe al menos 2 caracteres para buscar'
            : 'Escribe nombre, teléfono o correo'
      }
      footer={
        <p className="flex items-center justify-between gap-3 border-t border-line px-3 py-1.5 text-xs text-secondary">
          {countText(people.length)}
          {people.length > 0 && <span aria-hidden>↑↓ · Enter</span>}
        </p>
      }
      chosen={chosen && <ChosenPerson person={chosen} isDetecting={isDetecting} />}
      onClear={clear}
      clearLabel="Quitar cliente"
      placeholder={placeholder}
      disabled={disabled}
      className={className}
    />
  );
}

function countText(count: number): string {
  if (count === 0) return NOBODY_FOUND;
  if (count === USER_SEARCH_LIMIT) return `Primeros ${USER_SEARCH_LIMIT}, afina la búsqueda`;
  return countOf(count, 'resultado', 'resultados');
}

/**
 * The term is sought in the name as displayed, so the pieces join up to exactly that: "ana" splits
 * "Luis Ana Ruiz" into "Luis ", "Ana" and " Ruiz". Whoever was found by phone or e-mail may have
 * nothing marked.
 */
function FoundPerson({ person, term }: { person: PersonRow; term: string }) {
  const name = capitalizeName(personFullName(person));
  return (
    <>
      <Avatar initials={nameInitials(name)} />
      <span className="min-w-0 flex-1">
        <span className="block truncate">
          {splitHighlight(name, term).map(({ text, isMatch }, index) =>
            isMatch ? (
              <mark key={index} className="bg-transparent font-semibold text-accent-tone">
                {text}
              </mark>
            ) : (
              text
            ),
          )}
        </span>
        <span className="block truncate text-sm text-secondary">{contactLine(person) || 'Sin contacto'}</span>
      </span>
      <KindBadge kind={primaryUserKind(person)} />
    </>
  );
}

function ChosenPerson({ person, isDetecting }: { person: SelectedPerson; isDetecting: boolean }) {
  const name = capitalizeName(person.name);
  const contact = contactLine(person);
  return (
    <>
      <Avatar initials={nameInitials(name)} />
      <span className="min-w-0 flex-1">
        <span className="flex min-w-0 items-center gap-1.5">
          <span className="truncate font-medium" title={person.name}>
            {name}
          </span>
          {userKinds(person).map((kind) => (
            <KindBadge key={kind} kind={kind} />
          ))}
        </span>
        {contact && <span className="block truncate text-sm text-secondary">{contact}</span>}
      </span>
      {isDetecting && <LoadingSpinner size="sm" />}
    </>
  );
}
