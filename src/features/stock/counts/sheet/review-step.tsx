/** What the count found, before it is signed: the differences, which of them to explain, and what is missing. */
import { CircleCheck, Send } from 'lucide-react';
import { useEffect, useRef } from 'react';
import type { FigureMode } from '@/common/access/effective-access';
import { formatMoney, isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { Alert } from '@/common/ui/feedback/alert';
import { Textarea } from '@/common/ui/fields/textarea';
import { valorNetoDeLaHoja } from '../records/count-costs';
import { signedUnits } from '../records/count-texts';
import type { ReviewedRow, SheetReview } from './count-sheet';
import { DifferenceReasonPicker } from './difference-reason-picker';
import type { useCountSheet } from './use-count-sheet';

/**
 * Applied twice to the note: maxLength limits what the user types or pastes, and the slice in
 * onChange also cuts a longer value that got into the field some other way.
 */
const MAX_NOTES_LENGTH = 500;

/**
 * Looked up by the review's worstTone, so a new tone needs an entry here. The class names are
 * written in full because Tailwind finds them by scanning the source text; a name put together at
 * run time would get no style.
 */
const TONES = { positive: 'text-success', neutral: 'text-main', warning: 'text-warning', danger: 'text-danger' };

interface ReviewStepProps {
  /**
   * The whole sheet, as this step reads its review and also writes reasons, explanations and the
   * general note back to it.
   */
  sheet: ReturnType<typeof useCountSheet>;
  /** What the viewer may see of the values, and the access key behind it. */
  mode: FigureMode;
  figure: string;
  isSending: boolean;
  /**
   * Shown above the buttons, with a general text in its place if its message is empty. The
   * captured data isn't touched by it, so the user can send again.
   */
  error: Error | null;
  onSend: () => void;
}

/**
 * Keeps no state of its own. A chosen reason or a typed explanation goes to the sheet by product
 * id, the sheet derives its rows and review anew, and the cards, the number of missing
 * explanations and the send button follow from that.
 */
export function ReviewStep({ sheet, mode, figure, isSending, error, onSend }: ReviewStepProps) {
  const { review, notes } = sheet;
  // The last three are numbers, while differences is a list of rows. With notFound 2 and uncounted
  // 0 the block below the cards appears with its first paragraph alone; with both at 0 it is left
  // out.
  const { differences, notFound, uncounted, unexplained } = review;
  const summary = useRef<HTMLDivElement>(null);
  // Moves the focus to the summary when the step opens, so that keyboard and screen reader users
  // start there. The empty dependency list matters: run after each render, this would pull the
  // focus out of an explanation while it is being typed. The tabIndex of -1 lets the div take
  // focus from code without becoming a Tab stop.
  useEffect(() => summary.current?.focus(), []);
  return (
    <div className="mx-auto flex w-full max-w-3xl flex-col gap-3">
      <div ref={summary} tabIndex={-1} className="outline-none">
        <CountReviewSummary review={review} mode={mode} figure={figure} />
      </div>
      {differences.map((row) => (
        <Card key={row.candidate.id} className="gap-3 p-4">
          <Difference row={row} mode={mode} figure={figure} />
          {row.assessment.requiresReason ? (
            <DifferenceReasonPicker
              productName={row.candidate.name}
              difference={row.assessment.differenceQty}
              reason={row.entry.reason}
              note={row.entry.reasonNote}
              onReasonChange={(reason) => sheet.setReason(row.candidate.id, reason)}
              onNoteChange={(note) => sheet.setReasonNote(row.candidate.id, note)}
            />
          ) : (
            <p className="text-sm text-secondary">
              Está dentro de la tolerancia: se ajusta solo, sin pedir explicación.
            </p>
          )}
        </Card>
      ))}
      {notFound + uncounted > 0 && (
        <div className="flex flex-col gap-1 px-1 text-sm text-secondary">
          {notFound > 0 && (
            <p>
              <b className="text-main">Marcados como no encontrado ({notFound}).</b> No se ajusta el stock de estos
              productos. Quedan pendientes de localizar.
            </p>
          )}
          {uncounted > 0 && (
            <p>
              <b className="text-main">Sin contar ({uncounted}).</b> Se quedaron fuera de este conteo. No cuentan como
              diferencia.
            </p>
          )}
        </div>
      )}
      <Textarea
        aria-label="Nota del conteo"
        placeholder="Nota del conteo (opcional)"
        rows={2}
        maxLength={MAX_NOTES_LENGTH}
        value={notes}
        onChange={({ target }) => sheet.setNotes(target.value.slice(0, MAX_NOTES_LENGTH))}
      />
      {error && <Alert kind="danger">{error.message || 'No se pudo guardar el conteo.'}</Alert>}
      <div className="flex flex-wrap items-center justify-end gap-2">
        <p role="status" className="mr-auto text-sm text-secondary">
          {unexplained === 1 && 'Falta 1 explicación para poder enviar.'}
          {unexplained > 1 && `Faltan ${unexplained} explicaciones para poder enviar.`}
        </p>
        <Button variant="neutral" disabled={isSending} onClick={sheet.backToCount}>
          Volver y corregir
        </Button>
        <Button icon={<Send aria-hidden />} isLoading={isSending} disabled={!sheet.canSubmit} onClick={onSend}>
          Enviar conteo
        </Button>
      </div>
    </div>
  );
}

/**
 * Shared by the three components below. The figure is passed down to MaskedFigure and has no
 * effect where the real amount is shown.
 */
interface FigureProps {
  mode: FigureMode;
  figure: string;
}

/**
 * With no differences it says that everything matches, and neither the tone nor the net value is
 * used. Otherwise it shows how many there are, coloured by the worst of them.
 */
function CountReviewSummary({ review, mode, figure }: FigureProps & { review: SheetReview }) {
  const { differences, worstTone } = review;
  // Doesn't look at whether a reason was chosen, so the badge isn't a countdown. What is still
  // missing comes from the review's unexplained, shown beside the send button.
  const toExplain = differences.filter(({ assessment }) => assessment.requiresReason).length;
  return (
    <Card role="status" className="flex-row flex-wrap items-center gap-x-4 gap-y-1 p-4">
      {differences.length === 0 ? (
        <>
          <CircleCheck aria-hidden className="size-5 text-success" />
          <span>
            <b className="block font-semibold">Todo cuadra</b>
            <span className="text-sm text-secondary">Lo que contaste coincide con lo que el sistema esperaba.</span>
          </span>
        </>
      ) : (
        <>
          <span className="font-semibold">Diferencias</span>
          <span className={`font-display text-2xl font-semibold tabular-nums ${TONES[worstTone]}`}>
            {differences.length}
          </span>
          {mode !== 'hide' && <NetValue differences={differences} mode={mode} figure={figure} />}
          {toExplain > 0 && <Badge color="orange">{toExplain} fuera de tolerancia</Badge>}
        </>
      )}
    </Card>
  );
}

/**
 * Mounted only when the mode isn't "hide", so what is left to decide here is the real amount or
 * its mask.
 */
function NetValue({ differences, mode, figure }: FigureProps & { differences: readonly ReviewedRow[] }) {
  // The sum is worked out for "show" alone. In another mode the real total doesn't even exist
  // here, and the 0 for sinCosto merely fills the shape, as the masked branch doesn't print it.
  const { total, sinCosto } =
    mode === 'show'
      ? valorNetoDeLaHoja(differences.map(({ assessment }) => assessment))
      : { total: MASKED_AMOUNT, sinCosto: 0 };
  // The sign is written apart from the amount, which is why formatMoney gets the absolute value: a
  // total of -150 becomes a minus followed by the formatted 150, where passing -150 would show the
  // sign twice. From 0 up it is a plus.
  return (
    <span className="text-secondary">
      Valor neto{' '}
      {isMaskedAmount(total) ? (
        <MaskedFigure figure={figure} />
      ) : (
        <>
          <span className="text-main tabular-nums">
            {total < 0 ? '−' : '+'}
            {formatMoney(Math.abs(total))}
          </span>
          {sinCosto > 0 && ` · ${sinCosto} sin costo`}
        </>
      )}
    </span>
  );
}

/**
 * One product's counted and expected quantities with their difference in units and, unless the
 * mode is "hide", its value.
 */
function Difference({ row, mode, figure }: FigureProps & { row: ReviewedRow }) {
  const { candidate, countedQty, expectedQty, assessment } = row;
  // A shortage is shown in the danger colour and a surplus in the warning colour.
  const { differenceQty, isShort, valueImpact } = assessment;
  // Three cases: a mask, null for a product without a recorded cost, or a number. The mask is
  // tested first and null second, so formatMoney receives a real number. Outside "show" a missing
  // cost is masked too, and so isn't revealed.
  const value: MaybeMasked | null = mode === 'show' ? valueImpact : MASKED_AMOUNT;
  return (
    <div className="flex items-start justify-between gap-4">
      <div className="min-w-0">
        <h2 className="truncate font-semibold">{candidate.name}</h2>
        <p className="text-sm text-secondary">
          Contaste <b className="text-main">{countedQty}</b> · el sistema esperaba{' '}
          <b className="text-main">{expectedQty}</b>
        </p>
      </div>
      <div className="shrink-0 text-right">
        <p className={`font-semibold tabular-nums ${isShort ? 'text-danger' : 'text-warning'}`}>
          {signedUnits(differenceQty)} {candidate.unitAbbreviation ?? 'pz'}
        </p>
        {mode !== 'hide' && (
          <p className="text-sm text-secondary tabular-nums">
            {isMaskedAmount(value) ? (
              <MaskedFigure figure={figure} />
            ) : value === null ? (
              'Sin costo registrado'
            ) : (
              formatMoney(value)
            )}
          </p>
        )}
      </div>
    </div>
  );
}
