/** What a person is to the gym, with the way to each record and to the ones that they could get. */
import { ChevronRight, Plus } from 'lucide-react';
import { USER_KIND_BADGES } from '@/common/people/person-kinds';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { PageLink } from '@/common/ui/controls/page-link';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { UserKindBadge } from '../user-kind-badge';
import type { UserDetail } from '../user-reads';

const { MEMBERS, EMPLOYEES, CLASSES } = ROUTES;

/**
 * In each entry, id names the field of UserDetail that holds the record's id, record builds a path
 * from that id, and create is a finished path that takes none. For employees, create is the list.
 */
const USER_KIND_LINKS = [
  { kind: 'member', id: 'memberId', record: MEMBERS.DETAIL, create: MEMBERS.NEW },
  { kind: 'employee', id: 'employeeId', record: EMPLOYEES.DETAIL, create: EMPLOYEES.LIST },
  { kind: 'specialist', id: 'specialistId', record: CLASSES.SPECIALISTS.EDIT, create: CLASSES.SPECIALISTS.NEW },
  { kind: 'instructor', id: 'instructorId', record: CLASSES.INSTRUCTORS.DETAIL, create: CLASSES.INSTRUCTORS.NEW },
] as const;

/**
 * Splits the four kinds into those that the person holds and those that could be added. With none
 * held, the card shows the client badge and a sentence instead of an empty list.
 */
export function UserKindsCard({ user }: { user: UserDetail }) {
  const links = USER_KIND_LINKS.map(({ kind, id, record, create }) => {
    const recordId = user[id];
    // Only null counts as not held. With memberId 'm1' and the other ids null, member gets the
    // path MEMBERS.DETAIL('m1') and isHeld true, while the other three keep their create paths and
    // may end up under "Agregar como…".
    return recordId === null ? { kind, isHeld: false, path: create } : { kind, isHeld: true, path: record(recordId) };
  });
  const opensPage = useOpensPage();
  const held = links.filter(({ isHeld }) => isHeld);
  // The right to open a page works differently in the two lists. A kind that is held stays visible
  // without it, as a bare badge with no link, because it is a fact about the person. A kind that
  // could be added is left out, because its button would lead nowhere for this viewer.
  const addable = links.filter(({ isHeld, path }) => !isHeld && opensPage(path));
  // With the e-mail, the registration screen links this account instead of creating another.
  const query = user.email ? `?email=${encodeURIComponent(user.email)}` : '';

  return (
    <Card>
      <CardHeader>
        <CardTitle>Funciones</CardTitle>
      </CardHeader>
      <CardContent className="gap-2 pt-3">
        {held.length === 0 && (
          <>
            <UserKindBadge kind="client" />
            <p className="text-sm text-secondary">Aún no es socio ni forma parte del personal.</p>
          </>
        )}
        {held.map(({ kind, path }) =>
          opensPage(path) ? (
            <PageLink
              key={kind}
              href={path}
              className="-mx-2 flex h-8 items-center gap-1 rounded-control px-2 text-sm text-secondary hover:bg-hovered"
            >
              <UserKindBadge kind={kind} />
              <span className="ml-auto">Ver detalle</span>
              <ChevronRight aria-hidden className="size-4" />
            </PageLink>
          ) : (
            <UserKindBadge key={kind} kind={kind} />
          ),
        )}
        {addable.length > 0 && (
          <>
            <p className="mt-1 border-t border-line pt-3 text-sm text-secondary">Agregar como…</p>
            <div className="flex flex-wrap gap-2">
              {addable.map(({ kind, path }) => (
                <Button key={kind} variant="neutral" size="small" icon={<Plus aria-hidden />} linkTo={path + query}>
                  {USER_KIND_BADGES[kind].label}
                </Button>
              ))}
            </div>
          </>
        )}
      </CardContent>
    </Card>
  );
}
