/** Who signed in, when and from which computer. */
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useTodayDateString } from '@/common/clock/use-today';
import { hasShortYear } from '@/common/days/short-years';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { Card } from '@/common/ui/display/card';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { useBadText } from '@/common/ui/fields/bad-text';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { AccessLogList } from './public/access-log-list';

/**
 * The log is a component of its own so that its state and hooks start only once the guard lets it
 * render.
 */
export const AccessLogPage = () => (
  <PermissionGuard access="settings.access_log" fallback={<PermissionDenied {...BACK_TO_SETTINGS} />}>
    <AccessLog />
  </PermissionGuard>
);

function AccessLog() {
  const today = useTodayDateString();
  // An empty day means no limit on that side. Filters and page share one state so that both change
  // in the same render and no request goes out with a new filter and an old page.
  const [filters, setFilters] = useState({ from: '', to: '', onlyFlagged: false, page: 1 });
  // A date field with an impossible day reports an empty value, the same as an empty field.
  // `hasBadText` tells the two apart, for the fields inside the element that receives `around`.
  const { hasBadText, around } = useBadText<HTMLDivElement>();
  // The year is also asked here: the field refuses it only after this has been rendered, and the server is asked by then.
  const hasBadDay = hasBadText || hasShortYear(filters.from) || hasShortYear(filters.to);
  // The order of the spreads matters: `page: 1` comes before `changes`. From page 3, a new
  // `onlyFlagged` leads to page 1, while `filter({ page: 4 })` from the pager overrides the 1 and
  // leads to page 4.
  const filter = (changes: Partial<typeof filters>) => setFilters({ ...filters, page: 1, ...changes });

  // Called as a function, not used as a component: a component defined in here would be a new type
  // on each render, and React would remount the field and lose the focus while typing.
  const dayField = (name: 'from' | 'to', label: string, limits: { min?: string; max: string }) => (
    <Field label={label} className="w-64">
      <Input
        {...limits}
        type="date"
        value={filters[name]}
        onChange={({ target }) => filter({ [name]: target.value })}
      />
    </Field>
  );

  // Each day limits the other, and neither may lie after today; an empty one sets no bound of its
  // own. With a bad day the list is not mounted at all, so no request goes out for a period that
  // is not what the user sees.
  return (
    <Page fill>
      <PageHeader
        {...BACK_TO_SETTINGS}
        title="Bitácora de accesos"
        subtitle="Quién entró, cuándo y desde qué equipo, con lo raro marcado"
      />
      <div {...around} className="flex items-center gap-4 px-1">
        {dayField('from', 'Desde', { max: filters.to || today })}
        {dayField('to', 'Hasta', { min: filters.from || undefined, max: today })}
        <LabeledCheckbox
          label="Sólo lo raro (y los intentos fallidos)"
          checked={filters.onlyFlagged}
          onCheckedChange={(onlyFlagged) => filter({ onlyFlagged })}
        />
      </div>
      <p className="px-1 text-sm text-secondary">
        «Otra red» es una conexión que no es la del gimnasio; «Siguió en otra red», una sesión que empezó aquí y
        continuó fuera. La ciudad es aproximada: en datos del celular suele ser la del proveedor. Cerrar una sesión no
        cambia la contraseña.
      </p>
      {hasBadDay ? (
        <Card className="min-h-52">
          <EmptyNotice title="Corrige el periodo para ver los accesos." />
        </Card>
      ) : (
        <AccessLogList
          access="settings.access_log"
          accionCerrar="settings.access_log.close"
          filtros={filters}
          onPage={(page) => filter({ page })}
        />
      )}
    </Page>
  );
}
