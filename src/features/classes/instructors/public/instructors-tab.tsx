/** The gym's instructors as cards. */
import { Award, Mail, Phone, Plus, Star, UserRound } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { DataView } from '@/common/ui/feedback/data-view';
import { type Instructor, useInstructors } from '@/features/classes/templates/public/instructors';
import { InstructorPhoto } from '../instructor-photo';

/**
 * Typed by plain string rather than by a union, so a card can look up any status it receives; one
 * that isn't listed here gives undefined, and InstructorCard then falls back to the raw value.
 */
const STATUSES: Readonly<Record<string, { label: string; tone: StatusTone }>> = {
  active: { label: 'Activo', tone: 'ok' },
  inactive: { label: 'Inactivo', tone: 'off' },
  vacation: { label: 'Vacaciones', tone: 'warning' },
};

/**
 * The page heading and the empty list both use it, each with its own label, so the permission key
 * and the target route are the same in both places.
 */
const NewInstructorButton = ({ label }: { label: string }) => (
  <PermissionGuard access="classes.group_classes.instructors.new">
    <Button variant="neutral" icon={<Plus aria-hidden />} linkTo={ROUTES.CLASSES.INSTRUCTORS.NEW}>
      {label}
    </Button>
  </PermissionGuard>
);

export const INSTRUCTORS_LINE = 'Gestiona los instructores que imparten las clases';

/**
 * The heading and its button stand outside InstructorCards, so they don't depend on the state of
 * the read. With an empty list two buttons lead to the new instructor: this one and the one of the
 * empty state.
 */
export const InstructorsTab = () => (
  <div className="flex flex-1 flex-col gap-3">
    <div className="flex flex-wrap items-center justify-between gap-3">
      <div>
        <h2 className="text-base font-semibold">Instructores</h2>
        <p className="text-sm text-secondary">{INSTRUCTORS_LINE}</p>
      </div>
      <NewInstructorButton label="Nuevo Instructor" />
    </div>
    <InstructorCards />
  </div>
);

/**
 * The hook runs unconditionally on each render and its read goes straight to DataView; the child
 * function then gets the loaded list. The empty state carries its own action, so a gym without
 * instructors can start from there.
 */
export const InstructorCards = () => (
  <DataView
    read={useInstructors()}
    what="los instructores"
    empty={{
      icon: <UserRound aria-hidden />,
      title: 'No hay instructores',
      description: 'Agrega tu primer instructor para comenzar a asignar clases',
      action: <NewInstructorButton label="Agregar Instructor" />,
    }}
  >
    {(all) => (
      <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
        {all.map((instructor) => (
          <InstructorCard key={instructor.id} instructor={instructor} />
        ))}
      </div>
    )}
  </DataView>
);

/**
 * Both the slice of badges and the "+n" count use this number, so the names shown and the rest
 * always add up to the full list.
 */
const SHOWN_SPECIALTIES = 3;

/**
 * Parts without data are left out instead of shown blank. The rating needs a number above 0, so 0
 * and null show no star, while 4 reads "4.0". A specialty is the key of its own badge, so it must
 * not occur twice for one instructor.
 */
function InstructorCard({ instructor }: { instructor: Instructor }) {
  // The default covers a certifications field that is undefined; specialties has none and must be
  // an array.
  const { fullName, status, rating, specialties, phone, email, certifications = [] } = instructor;
  // An unlisted status stays visible: "retired" would show as "retired" in the tone "off".
  const { label, tone } = STATUSES[status] ?? { label: status, tone: 'off' };
  // Negative or 0 when everything fits: 2 specialties give -1 and no extra badge, 5 give 2 and the
  // badge "+2".
  const more = specialties.length - SHOWN_SPECIALTIES;
  return (
    <Card role="group" aria-label={fullName} className="gap-3 p-4">
      <div className="flex items-center gap-3">
        <InstructorPhoto instructor={instructor} className="size-10 text-base" />
        <div className="min-w-0 flex-1">
          <h3 className="truncate font-medium" title={fullName}>
            {fullName}
          </h3>
          <Status tone={tone}>{label}</Status>
        </div>
        {typeof rating === 'number' && rating > 0 && (
          <span className="flex items-center gap-1 text-sm tabular-nums">
            <Star aria-label="Calificación" className="size-3.5 text-warning" />
            {rating.toFixed(1)}
          </span>
        )}
      </div>
      {specialties.length > 0 && (
        <div className="flex flex-wrap gap-1.5">
          {specialties.slice(0, SHOWN_SPECIALTIES).map((specialty) => (
            <Badge key={specialty}>{specialty}</Badge>
          ))}
          {more > 0 && <Badge outline>+{more}</Badge>}
        </div>
      )}
      <ul className="flex flex-col gap-1 text-sm text-secondary [&_li]:flex [&_li]:items-center [&_li]:gap-2 [&_svg]:size-3.5 [&_svg]:shrink-0">
        {phone && (
          <li>
            <Phone aria-hidden />
            {phone}
          </li>
        )}
        {email && (
          <li>
            <Mail aria-hidden />
            <span className="truncate">{email}</span>
          </li>
        )}
        {certifications.length > 0 && (
          <li>
            <Award aria-hidden />
            {certifications.length} {certifications.length === 1 ? 'certificación' : 'certificaciones'}
          </li>
        )}
      </ul>
      <Button
        variant="neutral"
        size="small"
        className="mt-auto self-start"
        linkTo={ROUTES.CLASSES.INSTRUCTORS.DETAIL(instructor.id)}
      >
        Ver Detalles
      </Button>
    </Card>
  );
}
