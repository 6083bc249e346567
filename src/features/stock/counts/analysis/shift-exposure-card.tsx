/** Who was at the gym while the goods went missing, for those who may know. */
import { Info, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { EditHereToggle } from '@/common/preview/edit-here';
import { countOf } from '@/common/text/counts';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { EXPOSURE_HEADINGS, SHIFT_TEXTS } from './analysis-texts';
import type { AnalysisWindow, AnchoredWindow } from './analysis-window';
import { ExportExposureButton } from './export-exposure-button';
import { ExposureTable } from './exposure-table';
import type { CountReconciliation } from './reconcile-difference';
import { computeExposure, type ShiftExposure } from './shifts/exposure';
import type { LoadedShifts } from './shifts/load-shift-timeline';
import { useShiftTimeline } from './shifts/use-shift-timeline';

/**
 * One key for the permission check and for both toggles, so that the card can be switched from
 * either of its states.
 */
const PEOPLE = 'resources.inventory.counts.analysis.people';

interface ShiftExposureCardProps {
  window: AnalysisWindow;
  reconciliation: CountReconciliation | null;
  productName: string | null;
}

/**
 * Decides whether the shifts may be seen before anything about them is read: the hook that loads
 * them lives in ShiftsOfWindow, which is mounted only once the permission is there. Moving that
 * hook up here would load people's shifts for those who may not see them.
 */
export function ShiftExposureCard({ window, ...rest }: ShiftExposureCardProps) {
  const mode = useFigure(PEOPLE);
  if (mode !== 'show')
    return (
      <Card>
        <CardContent className="gap-2 text-secondary">
          <p>
            Los turnos y las personas de esta ventana requieren permiso sobre Empleados. El resto del análisis sigue
            disponible.
          </p>
          <EditHereToggle k={PEOPLE} />
        </CardContent>
      </Card>
    );
  // A window of another kind renders nothing. The check also narrows the type to the one
  // ShiftsOfWindow requires.
  return window.kind === 'ANCHORED' && <ShiftsOfWindow window={window} {...rest} />;
}

type ShiftsProps = Omit<ShiftExposureCardProps, 'window'> & { window: AnchoredWindow };

/**
 * Loads the shifts between the two ends of the window and, once they are there, works out each
 * person's exposure while rendering. The heading follows from the signal, the findings from the
 * reason and the people, and the coverage from the hours.
 */
function ShiftsOfWindow({ window, reconciliation, productName }: ShiftsProps) {
  const shifts = useShiftTimeline(window.startsAt, window.endsAt);
  return (
    <Card>
      <DataView
        read={shifts}
        what="los turnos"
        loading={
          <CardContent className="gap-3 text-secondary">
            Reconstruyendo los turnos…
            <SkeletonLines />
          </CardContent>
        }
        empty={null}
      >
        {({ timeline, preconditions }) => {
          // Comes before the calculation, so that a failed precondition shows its own text and no
          // people, percentage or export are derived from that timeline.
          if (preconditions.failure)
            return (
              <>
                <Heading>Turnos de la ventana</Heading>
                <CardContent className="text-secondary">{SHIFT_TEXTS[preconditions.failure]}</CardContent>
              </>
            );
          // A null reconciliation is allowed: it gives the signal `NONE` without a reason or
          // people, so the findings stay empty while the coverage below is still shown.
          const exposure = computeExposure(timeline, window.windowDays, reconciliation);
          // The export needs both a reconciliation and somebody to list, so it is missing whenever
          // the signal is `NONE`. The closing paragraph belongs to `EXPOSURE_ONLY`, the one signal
          // under which people are ranked and the first could be taken for a culprit.
          return (
            <>
              <Heading
                action={
                  reconciliation &&
                  exposure.people.length > 0 && (
                    <ExportExposureButton {...{ window, reconciliation, productName, exposure }} />
                  )
                }
              >
                {EXPOSURE_HEADINGS[exposure.signal]}
              </Heading>
              <div className="divide-y divide-line">
                <Findings exposure={exposure} />
                <ShiftCoverage exposure={exposure} timeline={timeline} preconditions={preconditions} />
                {exposure.signal === 'EXPOSURE_ONLY' && (
                  <p className="p-4 text-sm text-secondary">
                    Un solo hallazgo no señala a nadie. Esta lista sirve para saber a quién preguntar; la señal aparece
                    si el patrón se repite en varios conteos.
                  </p>
                )}
              </div>
            </>
          );
        }}
      </DataView>
    </Card>
  );
}

const Heading = ({ action, children }: { action?: ReactNode; children: string }) => (
  <CardHeader className="items-center">
    <Users aria-hidden className="size-4 text-secondary" />
    <CardTitle className="flex-1">{children}</CardTitle>
    <EditHereToggle k={PEOPLE} />
    {action}
  </CardHeader>
);

/**
 * The two parts are independent. `TIED` shows the reason above the table, `EXPOSURE_ONLY` has no
 * reason and shows the table alone, and `NONE` shows at most a reason.
 */
const Findings = ({ exposure }: { exposure: ShiftExposure }) => (
  <div className="flex flex-col gap-3 pt-2 pb-4">
    {exposure.reason && <p className="px-4 text-secondary">{SHIFT_TEXTS[exposure.reason]}</p>}
    {exposure.people.length > 0 && <ExposureTable exposure={exposure} />}
  </div>
);

const Remark = ({ children }: { children: ReactNode }) => (
  <p className="flex gap-2">
    <Info aria-hidden className="mt-0.5 size-4 shrink-0" />
    <span>{children}</span>
  </p>
);

/**
 * Tells how far the records reach, so that the findings aren't read as complete. It is shown for
 * every signal, as a gap in the records matters even where nobody is listed.
 */
function ShiftCoverage({ exposure, timeline, preconditions }: LoadedShifts & { exposure: ShiftExposure }) {
  const { attributableHours, uncoveredHours, daysWithoutAnySource } = exposure;
  // The sum is taken before the fallback to 1, which thus applies only when both are zero and
  // gives 0% instead of NaN. With 12 hours covered and 1.5 uncovered, 12 / 13.5 gives 89%.
  const covered = Math.round((attributableHours / (attributableHours + uncoveredHours || 1)) * 100);
  return (
    <div className="flex flex-col gap-2 p-4 text-sm text-secondary">
      <div className="flex items-center gap-3">
        <span className="text-main">Con alguien registrado</span>
        <ProgressBar value={covered} aria-label="Con alguien registrado" className="w-40" />
        <span className="font-medium text-main tabular-nums">{covered}%</span>
      </div>
      <p>{uncoveredHours.toFixed(0)} h de la ventana sin caja abierta ni registro de acceso</p>
      {daysWithoutAnySource > 0 && (
        <Remark>
          <b className="font-semibold">{countOf(daysWithoutAnySource, 'día', 'días')}</b> sin abrir caja ni entrar nadie
          registrado. Si el gimnasio operó esos días, esas horas no están representadas aquí.
        </Remark>
      )}
      {!timeline.hasPresenceData && (
        <Remark>
          Este gimnasio no registra entradas y salidas de personal, así que los turnos salen de las aperturas de caja.
          Se sabe quién abrió cada turno; no se sabe quién más estaba, ni quién entró con la caja cerrada.
        </Remark>
      )}
      {preconditions.replicaHorizonAt && (
        <p>
          El historial de caja de este equipo llega hasta el {preconditions.replicaHorizonAt.slice(0, 10)}. Un hueco
          anterior a esa fecha no significa que nadie estuviera.
        </p>
      )}
    </div>
  );
}
