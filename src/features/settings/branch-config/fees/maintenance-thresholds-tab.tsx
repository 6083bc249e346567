/** How many days before its service a machine of the branch turns amber, and then red. */
import { MaintenanceStatusBadge } from '@/common/orders/maintenance-status-badge';
import { MAINTENANCE_THRESHOLDS } from '@/common/rules/settings/maintenance-thresholds';
import { Disclosure } from '@/common/ui/controls/disclosure';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { CardPair, Inset, SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { SaveButton } from '@/features/settings/layout/public/settings-form';
import { validateMaintenanceThresholds } from './fee-fields';
import { FeeTab } from './fee-tab';
import type { FeeForm } from './use-fee-form';

/**
 * The defaults serve three times: in the labels, as placeholders, and as the number in the note
 * about short cycles while the typed days are not valid.
 */
const { CRITICAL, WARNING } = MAINTENANCE_THRESHOLDS.STATUS_THRESHOLDS;

/**
 * Puts the default in the label, where it stays readable once the field has a value and its
 * placeholder is gone.
 */
const withDefault = (label: string, days: number) => (
  <>
    {label} <span className="font-normal text-secondary">— por omisión {days}</span>
  </>
);

const WARNING_HINT = (
  <>
    Cuántos días antes de tocarle servicio se marca como <strong>Próximo</strong> (ámbar): suma en el indicador
    «Próximos» y sale ámbar en la tabla de equipos y en la pestaña «Equipos» de Recepción. Es el margen para pedirle
    cita al técnico sin prisas.
  </>
);

/**
 * The preview leans on the same rule: its amber line runs from one day above the urgent threshold
 * up to the early one, and makes sense only if urgent is the smaller.
 */
const CRITICAL_HINT = (
  <>
    A partir de aquí pasa a <strong>Critico</strong> (rojo) y sube al principio de la lista: ya no hay margen de agenda.
    Tiene que ser MENOR que el aviso anticipado.
  </>
);

/**
 * The typed days are checked at each render, and the result drives three things at once: the error
 * under each field, the reason that disables the button, and whether the preview or a request to
 * correct the days is shown.
 */
export function MaintenanceThresholdsTab({ form }: { form: FeeForm }) {
  const { maintenanceCriticalDays, maintenanceWarningDays } = form.fields;
  // The critical days go first. Both arguments come from text fields, so the compiler would not
  // notice a swap. `valores` is missing when the pair is refused, which is why the code below
  // tests it before use.
  const { errores, valores } = validateMaintenanceThresholds(maintenanceCriticalDays, maintenanceWarningDays);
  // When both fields are wrong, the button gives the error of the early warning and each field
  // still shows its own. The note's example follows from the 40 % cap explained below: 40 % of a
  // 3-day cycle is 1.2, hence 1 day.
  return (
    <FeeTab
      form={form}
      title="Umbrales de Mantenimiento"
      intro="Decide con cuánta antelación te avisamos de que un equipo necesita servicio. Aplica a los equipos de esta sucursal."
    >
      <CardPair>
        <SettingsCard title="Cuándo avisar">
          <Field label={withDefault('Aviso anticipado (días)', WARNING)} hint={WARNING_HINT} error={errores.aviso}>
            <Input type="number" min={0} placeholder={String(WARNING)} {...form.text('maintenanceWarningDays')} />
          </Field>
          <Field label={withDefault('Urgente (días)', CRITICAL)} hint={CRITICAL_HINT} error={errores.urgente}>
            <Input type="number" min={0} placeholder={String(CRITICAL)} {...form.text('maintenanceCriticalDays')} />
          </Field>
          <Inset className="text-sm text-secondary">
            Estos días se recortan al ciclo de cada equipo: uno que se revisa cada 3 días avisará con 1 día de
            antelación, no con {valores?.aviso ?? WARNING}.
          </Inset>
          <SaveButton isLoading={form.isSaving} disabledReason={errores.aviso ?? errores.urgente}>
            Guardar Umbrales de Mantenimiento
          </SaveButton>
        </SettingsCard>
        <SettingsCard title="Cómo quedaría el semáforo">
          {valores ? (
            <StatusPreview {...valores} />
          ) : (
            <p className="text-secondary">Corrige los días para ver cómo quedaría el semáforo.</p>
          )}
          {QUESTIONS}
        </SettingsCard>
      </CardPair>
    </FeeTab>
  );
}

/**
 * Expects a checked pair with `urgente` below `aviso`, so that the bands meet without a gap or an
 * overlap. With 7 and 15, red covers 7 days or less, amber 8 to 15, and green more than 15.
 */
function StatusPreview({ urgente, aviso }: { urgente: number; aviso: number }) {
  // `as const` keeps each status a literal instead of a plain string, so that the badge's prop can
  // be checked against it. The order runs from worst to best, and each status occurs once, which
  // lets it serve as the list key.
  const lines = [
    ['overdue', 'Ya pasó la fecha de servicio.'],
    ['critical', `Faltan ${urgente} días o menos.`],
    ['warning', `Faltan entre ${urgente + 1} y ${aviso} días.`],
    ['good', `Faltan más de ${aviso} días.`],
  ] as const;
  return (
    <ul className="flex flex-col gap-2">
      {lines.map(([status, text]) => (
        <li key={status} className="flex items-center gap-3">
          <MaintenanceStatusBadge status={status} className="w-20" />
          {text}
        </li>
      ))}
    </ul>
  );
}

/**
 * Declared below the component that shows it, which works because the component reads it at
 * render, after the module has run; a use at module level further up would throw. The percentages
 * and the example are plain text and must be kept in step with the rule by hand: for a 30-day
 * cycle, 40 % is 12 and 15 % is 4.5, given as 4.
 */
const QUESTIONS = (
  <div className="*:border-t *:border-line">
    <Disclosure title="¿Dónde se muestra?">
      En los indicadores del módulo de Mantenimiento, en la columna de estado de la tabla de equipos y en la pestaña
      «Equipos» del panel de Recepción. El bloque «Requieren mantenimiento» es aparte: solo lista lo que ya venció y lo{' '}
      <strong>Urgente</strong>, así que subir el aviso anticipado no mete nada ahí.
    </Disclosure>
    <Disclosure title="¿Por qué un equipo avisa con menos antelación de la que configuré?">
      Nunca avisa ANTES; puede avisar más tarde. Cada umbral se recorta al ciclo del equipo —el aviso no pasa del 40 %
      del ciclo y el urgente del 15 %—: un equipo de ciclo mensual avisa con 12 días y se pone urgente con 4, por mucho
      que aquí pongas 15 y 7. La razón es que avisar con 15 días de antelación de algo que se revisa cada 3 sería
      tenerlo en ámbar siempre, y un indicador encendido todo el tiempo deja de mirarse.
    </Disclosure>
  </div>
);
