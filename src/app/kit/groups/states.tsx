/** Loading, empty and failed states, and progress. */
import { LoaderCircle, Users } from 'lucide-react';
import { Stepper, type StepStatus } from '@/common/ui/controls/stepper';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { QrCode } from '@/common/ui/display/qr-code';
import { SectionHeader } from '@/common/ui/display/section-header';
import { AnimatedProgressBar } from '@/common/ui/feedback/animated-progress-bar';
import { DataView } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { ProgressRing } from '@/common/ui/feedback/progress-ring';
import { PaginadorDeLista } from '@/common/ui/lists/list-paginator';
import { usePaginadorDeLista } from '@/common/ui/lists/use-list-paginator';
import { Row, Section, type KitGroup } from '../section';

/**
 * Progress uses each status as the id and label of its step, so a status may appear only once in
 * this list.
 */
const STEPS: StepStatus[] = ['done', 'skipped', 'error', 'active', 'pending'];

/**
 * The base that each case in States spreads first and then overrides. The loading case changes one
 * flag and keeps data undefined and error null. Reversing the spread would let these defaults
 * erase the case.
 */
const NOT_READ = { data: undefined, error: null, isLoading: false, isFetching: false, refetch() {} };

/**
 * Each case is a title, a note and the part of the read that differs; the title doubles as the
 * key. The as const keeps them as tuples, so each position has its own type when destructured. The
 * children return null because no case has rows to draw: data is either undefined or an empty
 * list.
 */
const States = () => (
  <div className="col-span-full grid grid-cols-3 gap-3">
    {(
      [
        ['Cargando', 'la forma de lo que viene', { isLoading: true }],
        ['Vacío', 'qué falta y qué hacer', { data: [] }],
        [
          'Fallo',
          'nunca parece vacío',
          { error: { message: 'La lectura local falló. No es que no haya gastos: $0.00 sería engañoso.' } },
        ],
      ] as const
    ).map(([title, note, read]) => (
      <Card key={title} className="h-70">
        <CardHeader>
          <CardTitle>{title}</CardTitle>
          <CardDescription>{note}</CardDescription>
        </CardHeader>
        <CardContent>
          <DataView
            read={{ ...NOT_READ, ...read }}
            what="los gastos"
            empty={{ title: 'Sin gastos este mes', description: 'Los que registres en Caja y gastos aparecen aquí.' }}
          >
            {() => null}
          </DataView>
        </CardContent>
      </Card>
    ))}
  </div>
);

function Progress() {
  // The 42 entries are all undefined, since just their number matters here. Ten per page gives
  // five pages, the last with 2; switching to 20 gives three. The initial size should be one of
  // the sizes offered below.
  const pages = usePaginadorDeLista(Array.from({ length: 42 }), { tamanoInicial: 10 });
  // The hook's result is spread into the paginator, but its two actions are passed by hand because
  // their names differ from the props. Both steppers draw the same steps, the horizontal one
  // without descriptions. The animated bar takes a value and a total, 12 of 30 or 40%, while the
  // plain bar gets a single number.
  return (
    <Section title="Avance y páginas">
      <Stepper
        items={STEPS.map((status) => ({ id: status, label: status, description: 'Qué se hace aquí', status }))}
      />
      <Stepper orientation="horizontal" items={STEPS.map((status) => ({ id: status, label: status, status }))} />
      <AnimatedProgressBar label="Vigentes" value={12} total={30} name="socios" />
      <ProgressBar value={60} aria-label="Avance" />
      <Row>
        <ProgressRing value={68}>
          <span className="font-display font-semibold">68%</span>
        </ProgressRing>
        <QrCode text="https://animo.example/firma" label="Código QR de ejemplo" size={96} />
        <LoadingSpinner text="Buscando terminales" />
        <LoaderCircle className="size-4 animate-spin" />
      </Row>
      <SectionHeader number="1" title="Datos del socio" icon={<Users />} />
      <PaginadorDeLista
        {...pages}
        opcionesDeTamano={[5, 10, 20]}
        onPagina={pages.irAPagina}
        onTamano={pages.cambiarTamano}
        sustantivo={{ singular: 'sesión', plural: 'sesiones' }}
      />
    </Section>
  );
}

export const group: KitGroup = {
  title: 'Estados y avance',
  sections: [States, Progress],
};
