/** What the server could not save as it was sent, from any computer of the gym. */
import { CircleAlert, CloudCheck, CloudOff, Lock } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { unwrapRead } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatComputerTime } from '@/common/days/computer-time';
import { formatMoment } from '@/common/days/date-texts';
import { CopyButton } from '@/common/ui/controls/copy-button';
import { Tabs, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { dataStateOf } from '@/common/ui/feedback/data-state';
import { DataView } from '@/common/ui/feedback/data-view';
import { Notice } from '@/common/ui/feedback/notice';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { customerOrNoted, saleReference } from '@/features/sales/records/public/sale-texts';
import { type SaleOfRow, useSalesOfRows } from '@/features/sales/records/public/use-sales';
import { describeServerDrop, type ServerDropDescription, type UserNames } from './describe-server-drop';
import { useRecordNames } from './record-names';
import { RecordName, SyncIssue, TechnicalText } from './sync-issue';
import { SyncIssueList } from './sync-issue-list';
import { DROP_LIST_LIMIT, type ServerDrop } from './sync-telemetry-client';
import { useDropUserNames, useServerDrops } from './use-server-drops';

/**
 * The first render asks for 30 days, so 30 has to stay in this list or no tab would match the
 * period being shown.
 */
const DROP_WINDOW_DAYS = [7, 30, 90];

/**
 * A clientType that is absent or not listed here is shown as "origen no informado" by
 * ServerDropItem.
 */
const ORIGINS: Readonly<Record<string, string>> = {
  desktop: 'desde una computadora del gimnasio',
  web: 'desde el navegador',
};

/**
 * Without the permission ReadableServerDrops is never mounted, so its hooks don't run and the
 * server gets no request. The fallback passes 403 to show the same notice as a refusal by the
 * server, and no retry.
 */
export const ServerDropsCard = () => (
  <PermissionGuard
    access="settings.sync_errors.server"
    fallback={
      <Section>
        <ServerDropsFailure status={403} />
      </Section>
    }
  >
    <ReadableServerDrops />
  </PermissionGuard>
);

/**
 * The frame around both outcomes of the permission check. The fallback gives no controls, so the
 * period tabs are missing where there is nothing to query.
 */
const Section = ({ controls, children }: { controls?: ReactNode; children: ReactNode }) => (
  <Card>
    <CardHeader className="flex-nowrap items-start">
      <div className="flex-1">
        <CardTitle>Lo que el servidor tuvo que degradar</CardTitle>
        <CardDescription className="text-pretty">
          De <strong className="text-main">cualquier equipo</strong> del gimnasio. Antes que perder un cobro ya hecho,
          el servidor lo guarda dejando fuera lo que no pudo enlazar.{' '}
          <strong className="text-main">Esto no se reintenta: se repara a mano.</strong> Cada fila dice qué revisar.
        </CardDescription>
      </div>
      {controls}
    </CardHeader>
    {children}
  </Card>
);

/**
 * The chosen period drives the query. Its answer is used twice: unwrapped for the data view, and
 * as it came for the status of a failure.
 */
function ReadableServerDrops() {
  const [days, setDays] = useState(30);
  const answer = useServerDrops(days);
  const read = unwrapRead(answer);
  const state = dataStateOf(read);
  // Only rows refused for lack of authorization need a person's name in their text; the others
  // pass null. Before the data is there the list is empty, so that the hook still runs on each
  // render.
  const names = useDropUserNames(
    (read.data ?? []).map(({ reason, userId }) => (reason === 'ACCESS_ACTION_UNAUTHORIZED' ? userId : null)),
  );

  // A failure is caught before DataView because its text depends on the status. A refused answer
  // arrives as data with success false and carries that status; when there is none, undefined
  // becomes 0 and the notice speaks of a missing connection. The tabs belong to Section, so the
  // period can be changed during a failure too.
  return (
    <Section
      controls={
        <Tabs value={days} onValueChange={(value) => setDays(Number(value))}>
          <TabsList aria-label="Periodo">
            {DROP_WINDOW_DAYS.map((option) => (
              <TabsTrigger key={option} value={option}>
                {option} días
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
      }
    >
      {state.kind === 'failed' ? (
        <ServerDropsFailure
          status={answer.data?.success === false ? answer.data.error.status : undefined}
          retry={state.retry}
          isRetrying={state.retrying}
        />
      ) : (
        <DataView
          read={read}
          className="p-4"
          loading={
            <>
              <p className="mb-3 text-sm text-secondary">Consultando al servidor…</p>
              <SkeletonLines />
            </>
          }
          empty={{
            icon: <CloudCheck aria-hidden />,
            title: `Nada pendiente: en los últimos ${days} días el servidor no tuvo que degradar ni descartar nada.`,
          }}
        >
          {(drops) => <ServerDropList drops={drops} names={names} />}
        </DataView>
      )}
    </Section>
  );
}

/**
 * Joins three sources per drop: its texts, the sale it belongs to, and the name of any other
 * record. Sales and names are read separately, so the rows appear without waiting for either, and
 * a failed read only adds a sentence to the summary.
 */
function ServerDropList({ drops, names }: { drops: readonly ServerDrop[]; names: UserNames }) {
  const described = drops.map((drop) => ({ drop, texts: describeServerDrop(drop, names) }));
  // Counted over all the drops, not over the rows drawn so far. With one drop to repair out of
  // one, the summary begins "1 pendiente de reparar de 1."
  const toRepair = described.filter(({ texts }) => texts.severidad === 'reparar').length;
  // Every row id is asked for, whatever its table, since a line or a payment also leads to its
  // sale. The results carry the same rowId, by which each drop finds its sale below.
  const sales = useSalesOfRows(drops.map(({ rowId }) => rowId));
  const records = useRecordNames(drops);
  // A list as long as the limit counts as cut off. The 100 in that sentence is written out, so it
  // has to change together with DROP_LIST_LIMIT. If both reads fail, only the one of the sales is
  // mentioned. A name is held back until the sales are read, because before that nobody knows
  // whether the row should show a sale instead.
  return (
    <SyncIssueList
      issues={described}
      summary={
        <>
          {toRepair === 0
            ? `${drops.length} ${drops.length === 1 ? 'registro' : 'registros'}, ninguno pendiente de reparar.`
            : `${toRepair} ${toRepair === 1 ? 'pendiente' : 'pendientes'} de reparar de ${drops.length}.`}
          {drops.length >= DROP_LIST_LIMIT &&
            ' Se muestran las 100 más recientes; hay más. Acorta la ventana para revisarlas por partes.'}
          {sales.error && ' No se pudo leer a qué ventas pertenecen.'}
          {!sales.error && records.error && ' No se pudo leer de quién o de qué son.'}
        </>
      }
    >
      {({ drop, texts }) => (
        <ServerDropItem
          key={drop.id}
          drop={drop}
          texts={texts}
          sale={sales.data?.find(({ rowId }) => rowId === drop.rowId)}
          name={sales.data && records.data?.get(drop.id)}
        />
      )}
    </SyncIssueList>
  );
}

interface ServerDropItemProps {
  drop: ServerDrop;
  texts: ServerDropDescription;
  /** Absent when the record belongs to no sale, or to one that this computer doesn't have. */
  sale: SaleOfRow | undefined;
  /** Of any other record. */
  name: string | undefined;
}

/**
 * The sale takes precedence over the name; with neither, the row still has its identifier to copy.
 */
function ServerDropItem({ drop, texts, sale, name }: ServerDropItemProps) {
  // The sale's time is given in the gym's zone, while the drop's own time above it goes through
  // formatComputerTime.
  const zone = useGymTimeZone();
  const { titulo, accion, area, severidad, sujeto, identificador } = texts;
  // A missing clientType becomes an empty key, which ORIGINS doesn't have, so it ends in the
  // fallback as an unknown one does; "web" gives "desde el navegador".
  const origin = ORIGINS[drop.clientType ?? ''] ?? 'origen no informado';
  return (
    <SyncIssue
      title={titulo}
      origin={`${formatComputerTime(drop.createdAt)} · ${origin}`}
      badges={
        <>
          {area && <Badge>{area}</Badge>}
          {severidad === 'reparar' ? <Badge color="red">Reparar a mano</Badge> : <Badge>Informativo</Badge>}
        </>
      }
      technical={() => (
        <>
          <p>Causa: {drop.reason}</p>
          <p>Tabla: {drop.tableName}</p>
          <p>
            Operación: {drop.opType}
            {drop.statusCode ? ` · HTTP ${drop.statusCode}` : ''}
          </p>
          <p>Operaciones: {drop.opCount}</p>
          <p>Ocurrió (reloj del equipo): {drop.occurredAt}</p>
          {drop.replicaId && <p>Equipo: {drop.replicaId}</p>}
          {drop.errorMessage && <TechnicalText name="Detalle del servidor">{drop.errorMessage}</TechnicalText>}
        </>
      )}
    >
      <p className="flex flex-wrap items-center gap-x-2">
        {sujeto}
        <code className="text-sm">{identificador}</code>
        <CopyButton
          text
          size="small"
          value={identificador}
          success="Identificador copiado."
          failure="No se pudo copiar el identificador."
        />
      </p>
      {sale ? (
        <p>
          Folio <b>#{saleReference(sale)}</b> · {formatMoment(sale.createdAt, zone)} · {customerOrNoted(sale)}
        </p>
      ) : (
        name && <RecordName>{name}</RecordName>
      )}
      <p className="text-secondary">{accion}</p>
    </SyncIssue>
  );
}

interface ServerDropsFailureProps {
  /** Absent when no answer came. */
  status?: number | undefined;
  /**
   * Absent in the fallback for a missing permission. The button needs both this and a status that
   * allows another attempt.
   */
  retry?: (() => void) | undefined;
  isRetrying?: boolean;
}

/**
 * The default of 0 lies outside the HTTP statuses, so a request without an answer passes every
 * check in serverDropsFailure and reaches its last case.
 */
function ServerDropsFailure({ status = 0, retry, isRetrying }: ServerDropsFailureProps) {
  const { icon, title, description, mayRetry } = serverDropsFailure(status);
  return (
    <Notice
      className="max-w-md"
      icon={icon}
      title={title}
      description={description}
      action={mayRetry && retry && <RetryButton isLoading={isRetrying} onClick={retry} />}
    />
  );
}

/**
 * The last return takes 0 and whatever the checks before it let through. Cases without mayRetry
 * offer no button, as asking again changes neither a permission nor the server's version.
 */
function serverDropsFailure(status: number) {
  if (status === 401 || status === 403)
    return {
      icon: <Lock aria-hidden />,
      title: 'Tu usuario no puede ver esta lista',
      description:
        'Consultar lo que el servidor degradó exige el permiso de Reportes (lectura). Pídeselo a un administrador; el resto de la pantalla sigue funcionando.',
    };
  if (status === 404)
    return {
      icon: <CircleAlert aria-hidden />,
      title: 'El servidor todavía no ofrece esta consulta',
      description:
        'La versión del servidor a la que se conecta este equipo no publica el listado de degradaciones. Actualízalo para poder verlas desde aquí.',
    };
  if (status >= 500)
    return {
      icon: <CircleAlert aria-hidden className="text-warning!" />,
      title: 'El servidor tuvo un problema al responder',
      description:
        'No se pudo traer la lista de degradaciones. Vuelve a intentarlo en un momento; lo de esta computadora, arriba, sigue disponible.',
      mayRetry: true,
    };
  return {
    icon: <CloudOff aria-hidden className="text-warning!" />,
    title: 'Sin conexión con el servidor',
    description:
      'No se pudo consultar lo que el servidor degradó. Lo de esta computadora, arriba, sigue disponible sin red. Vuelve a intentarlo cuando haya conexión.',
    mayRetry: true,
  };
}
