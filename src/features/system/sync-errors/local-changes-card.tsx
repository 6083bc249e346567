/** The changes made on this computer that the server did not accept. */
import { CloudCheck, CloudUpload, Download } from 'lucide-react';
import { useMemo, useState, type ReactNode } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { formatComputerTime } from '@/common/days/computer-time';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { usePendingUploads } from '@/common/replica/use-pending-upload-count';
import { useRows } from '@/common/replica/use-rows';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Badge, type BadgeColor } from '@/common/ui/display/badge';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { describeDeadLetter } from './describe-dead-letter';
import { adviceOnOrder } from './needed-creation';
import { missingChangesText, missingChangesTitle, useMissingChanges } from './public/missing-changes';
import { stuckUploadReason, stuckUploadTitle } from './public/stuck-upload-texts';
import { useRecordNames } from './record-names';
import {
  type LinkedSale,
  type RefusedPerson,
  refusedPersonOf,
  refusedPersonText,
  SALES_OF_PERSON,
} from './refused-person';
import { discardDeadLetter, type DeadLetter } from './replay-dead-letter';
import { RecordName, SyncIssue, TechnicalText } from './sync-issue';
import { SyncIssueList } from './sync-issue-list';
import { readableOps, useDeadLetterActions, useDeadLetters } from './use-dead-letters';

/**
 * Any status without an entry is shown as "Descartado" by RefusedChange, so a new status needs a
 * row here to avoid that label.
 */
const STATUS_BADGES: Readonly<Record<string, readonly [label: string, color: BadgeColor]>> = {
  pending: ['Pendiente', 'red'],
  retried: ['Reintentado', 'green'],
  orphaned: ['Huérfano (sesión anterior)', 'orange'],
};

/**
 * Only the status 'pending' counts as pending. With three letters of which one is pending it says
 * "1 cambio pendiente de 3."; with none pending, it gives the total alone.
 */
function summaryOf(letters: readonly DeadLetter[]): string {
  const pending = letters.filter(({ status }) => status === 'pending').length;
  if (pending === 0) return letters.length === 1 ? '1 cambio ya resuelto.' : `${letters.length} cambios ya resueltos.`;
  return `${pending} ${pending === 1 ? 'cambio pendiente' : 'cambios pendientes'} de ${letters.length}.`;
}

/** All is well only once nothing waits for its upload any more. */
function nothingRefused(waiting: number | undefined) {
  // Strictly zero: while the count is still undefined, the page must not claim that the server
  // accepted everything, and falls through to the more careful text.
  if (waiting === 0)
    return {
      icon: <CloudCheck aria-hidden />,
      title: 'Todo en orden: el servidor aceptó todos los cambios hechos en esta computadora.',
    };
  // With an unknown count the description is undefined and only the title remains.
  return {
    icon: <CloudUpload aria-hidden />,
    title: 'El servidor no ha rechazado ningún cambio de esta computadora.',
    description: waiting && `${countOf(waiting, 'cambio espera', 'cambios esperan')} su envío.`,
  };
}

/**
 * Joins the refused changes with three things that are read apart from them: the names of their
 * records, the advice on order and the state of the uploads. The first two are matched to each
 * letter by its id, so a letter is shown even when its name can't be read.
 */
export function LocalChangesCard() {
  const read = useDeadLetters();
  const { retryMutation, discardMutation, exportRows } = useDeadLetterActions();
  // Decides on the retry and discard buttons and on closing the notice of missing changes. Without
  // this permission the list can still be read and exported.
  const { hasAccess: mayDecide } = usePermissionGuard({ access: 'settings.sync_errors.retry' });
  // The letter waiting for confirmation, which also opens the dialog. Nothing is discarded until
  // the dialog is confirmed; closing it sets this back to null.
  const [discarding, setDiscarding] = useState<DeadLetter | null>(null);
  // Undefined until it has been counted. The warning about a stuck upload is hidden only at
  // exactly 0, so it also shows while the count is unknown.
  const waiting = usePendingUploads();
  const { stuckUpload } = useSyncStatus();
  // An empty list stands in until the read is done, which also keeps the export button disabled
  // meanwhile.
  const letters = read.data ?? [];
  // Depends on read.data and not on letters: without data, letters is a new empty array at every
  // render, and the memo would never hold. The advice is worked out from all the letters together,
  // since it concerns their order.
  const order = useMemo(() => adviceOnOrder(read.data ?? []), [read.data]);
  const names = useRecordNames(letters);

  return (
    // A notice under the pointer stays as long as that rests there, which after "Reintentar" would cover the next one.
    <Card data-main-card>
      <CardHeader className="flex-nowrap items-start">
        <div className="flex-1">
          <CardTitle>Pendientes de esta computadora</CardTitle>
          <CardDescription className="text-pretty">
            Cambios hechos AQUÍ que el servidor no aceptó. <strong className="text-main">No se perdieron</strong>:
            puedes volver a intentarlos, descartarlos o guardarlos en un archivo para enviarlos a soporte.
          </CardDescription>
        </div>
        <Button
          variant="neutral"
          size="small"
          icon={<Download aria-hidden />}
          disabledReason={letters.length === 0 && 'No hay cambios rechazados que exportar'}
          onClick={() => exportRows(letters)}
        >
          Exportar JSON
        </Button>
      </CardHeader>
      <MissingChangesAlert mayClose={mayDecide} />
      {stuckUpload && waiting !== 0 && (
        <Alert kind="warning" title={stuckUploadTitle(stuckUpload)} className="m-4 mb-0">
          {stuckUploadReason(stuckUpload)}
        </Alert>
      )}
      <DataView read={read} what="los cambios de esta computadora" className="p-4" empty={nothingRefused(waiting)}>
        {(rows) => (
          <SyncIssueList
            summary={`${summaryOf(rows)}${names.error ? ' No se pudo leer de quién o de qué son.' : ''}`}
            issues={rows}
          >
            {(letter) => (
              <RefusedChange
                key={letter.id}
                letter={letter}
                name={names.isLoading ? NAME_TO_COME : names.data?.get(letter.id)}
                advice={order.get(letter.id)}
                actions={
                  mayDecide &&
                  letter.status !== 'retried' && (
                    <>
                      {letter.status === 'pending' && (
                        <RetryButton
                          // A disabled button would lose the focus.
                          aria-disabled={retryMutation.isPending || undefined}
                          onClick={() => retryMutation.isPending || retryMutation.mutate(letter)}
                        />
                      )}
                      <Button
                        variant="danger"
                        text
                        size="small"
                        aria-disabled={discardMutation.isPending || undefined}
                        onClick={() => discardMutation.isPending || setDiscarding(letter)}
                      >
                        Descartar
                      </Button>
                    </>
                  )
                }
              />
            )}
          </SyncIssueList>
        )}
      </DataView>
      <ConfirmDialog
        open={discarding !== null}
        onOpenChange={() => setDiscarding(null)}
        title="¿Descartar este cambio?"
        description="El cambio quedará marcado como descartado y ya no se intentará subir. Esta es la única copia que queda de ese dato, así que si tienes dudas, expórtalo antes."
        actionLabel="Descartar"
        variant="danger"
        onConfirm={() => discarding && discardMutation.mutate(discarding)}
      />
    </Card>
  );
}

/**
 * A notice of its own above the list, fed by its own hook. The button is left out for those
 * without the permission, while the notice itself is shown to everyone who sees the card.
 */
function MissingChangesAlert({ mayClose }: { mayClose: boolean }) {
  const missing = useMissingChanges();
  // Closing the notice uses the same write as discarding a refused change, as what the hook
  // returns is accepted by it as a dead letter. A failure is reported in a toast, and the notice
  // stays for another try.
  const closing = useLocalWrite({
    write: discardDeadLetter,
    failure: 'No se pudo cerrar el aviso.',
    onError: ({ message }) => toast.error(message),
  });
  // Must come after both hooks, as React needs them to run in the same order at each render.
  if (!missing) return null;
  return (
    <Alert
      kind="danger"
      title={missingChangesTitle(missing)}
      className="m-4 mb-0 wrap-anywhere"
      action={
        mayClose && (
          <Button variant="neutral" size="small" onClick={() => closing.mutate(missing)}>
            Ya lo revisé
          </Button>
        )
      }
    >
      {missingChangesText(missing)}
    </Alert>
  );
}

/**
 * The name and the advice are looked up by the card and passed in, so that a row doesn't read them
 * one by one.
 */
interface RefusedChangeProps {
  letter: DeadLetter;
  /** Of the record. */
  name: string | undefined;
  /** In place of the usual one. */
  advice: string | undefined;
  /**
   * False when the user may not decide or the change was already retried, in which case no buttons
   * are drawn. An orphaned change can be discarded but not retried.
   */
  actions: ReactNode;
}

/** Keeps the line's room, so that the buttons under it don't move. */
const NAME_TO_COME = '\u00a0';

/**
 * Turns one letter into an entry of the list: what happened and what to do are in plain view, and
 * the raw request and answer go into the technical part.
 */
function RefusedChange({ letter, name, advice, actions }: RefusedChangeProps) {
  const { title, reason, hint, area, technical } = describeDeadLetter(letter);
  const person = refusedPersonOf(letter);
  // The fallback covers discarded letters, which have no row in STATUS_BADGES.
  const [label, color] = STATUS_BADGES[letter.status] ?? ['Descartado', 'default'];
  // Either the time of the retry or a falsy value, so it serves both as the condition and as the
  // value to format. The status is checked too, so that a time left on a letter with another
  // status isn't shown.
  const retried = letter.status === 'retried' && letter.retriedAt;
  // The technical part is passed as a function, so its JSON isn't built along with the entry
  // itself. If the operations can't be read as a list, JSON.stringify gives undefined for
  // undefined, and the stored text is shown as it is. The original message appears only when no
  // endpoint is known.
  return (
    <SyncIssue
      title={title}
      origin={formatComputerTime(letter.createdAt) + (retried ? ` · reintentado ${formatComputerTime(retried)}` : '')}
      badges={
        <>
          {area && <Badge>{area}</Badge>}
          <Badge color={color}>{label}</Badge>
        </>
      }
      actions={actions}
      technical={() => (
        <>
          <p>
            Operación: {technical.method} · HTTP {technical.statusCode}
          </p>
          <p>Tabla: {technical.table}</p>
          <p>Registro: {technical.rowId}</p>
          {technical.transactionId && <p>Transacción: {technical.transactionId}</p>}
          {technical.url && <p>Endpoint: {technical.url}</p>}
          {technical.responseBody && (
            <TechnicalText name="Respuesta del servidor">{technical.responseBody}</TechnicalText>
          )}
          <TechnicalText name="Operaciones de la transacción">
            {JSON.stringify(readableOps(letter), null, 2) ?? letter.opsJson}
          </TechnicalText>
          {!technical.url && technical.raw && <TechnicalText name="Mensaje original">{technical.raw}</TechnicalText>}
        </>
      )}
    >
      {name && <RecordName>{name}</RecordName>}
      <p>{reason}</p>
      {person && <PersonNote person={person} statusCode={letter.statusCode} />}
      <p className="text-secondary">{advice ?? hint}</p>
    </SyncIssue>
  );
}

/**
 * A component of its own because it reads the database with a hook, which can't be called
 * conditionally; this way the query runs only for letters that concern a person.
 */
function PersonNote({ person, statusCode }: { person: RefusedPerson; statusCode: number }) {
  // The user id is part of the key, so each person's sales are cached apart. Until they are read,
  // or if that fails, the text is made with an empty list and may change once the sales arrive.
  const { data } = useRows<LinkedSale>(['refused-person', person.userId], SALES_OF_PERSON, [person.userId]);
  return <p>{refusedPersonText(person, statusCode, data ?? [])}</p>;
}
