/** The instructors on a page of their own. */
import { Plus } from 'lucide-react';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { ROUTES } from '@/common/routing/routes';
import { ClassesGuard } from '@/features/classes/calendar/public/classes-guard';
import { INSTRUCTORS_LINE, InstructorCards } from './public/instructors-tab';

/**
 * The cards and the subtitle come from the instructors tab, so both places show the same; this
 * page adds the guard, the header and the way back. The action for a new instructor names its own
 * permission, as seeing the list does not imply being allowed to add to it.
 */
export const InstructorsPage = () => (
  <ClassesGuard
    access="classes.group_classes.instructors"
    subtitle="No tienes permisos para ver la gestión de instructores"
  >
    <Page>
      <PageHeader
        title="Instructores"
        subtitle={INSTRUCTORS_LINE}
        backTo={ROUTES.CLASSES.LIST}
        backLabel="Volver a Clases"
        actions={[
          {
            label: 'Nuevo Instructor',
            icon: <Plus aria-hidden />,
            href: ROUTES.CLASSES.INSTRUCTORS.NEW,
            access: 'classes.group_classes.instructors.new',
          },
        ]}
      />
      <InstructorCards />
    </Page>
  </ClassesGuard>
);
