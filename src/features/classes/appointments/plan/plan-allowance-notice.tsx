/** Says where an appointment is booked or charged that the client's plan includes it. */
import { SPECIALTY_TYPE_LABELS } from '@/common/rules/classes/type-labels';
import { labelOf } from '@/common/text/codes';
import { countOf } from '@/common/text/counts';
import { Alert } from '@/common/ui/feedback/alert';
import { type PlanAllowance, type PlanQuestion, usePlanAllowance } from './use-plan-allowance';

/**
 * Builds title and advice from what the plan allows. `booked` only changes the wording: an
 * appointment that exists can be confirmed now, a new one has to be booked first.
 */
function wordsFor({ planName, monthlyLimit, left }: PlanAllowance, { specialtyType, booked }: PlanQuestion) {
  const confirming = booked ? '«Confirmar cita»' : 'Una vez agendada, «Confirmar cita»';
  const specialist = `con ${labelOf(SPECIALTY_TYPE_LABELS, specialtyType).toLowerCase()}`;
  // Has to come before the title below, which needs a number to count with.
  if (monthlyLimit === null)
    return {
      title: `Su plan «${planName}» incluye citas ${specialist} sin límite`,
      advice: `${confirming} la confirma sin cobrarla.`,
    };
  const title = `Su plan «${planName}» incluye ${countOf(monthlyLimit, 'cita', 'citas')} ${specialist} al mes`;
  // The title still says what the plan includes, while the advice says that this appointment is
  // charged. With a limit of 4 and 1 left, the return below says "queda 1" instead.
  if (left === 0) return { title, advice: 'Para esa fecha ya no le queda ninguna: esta se cobra.' };
  return {
    title,
    advice: `Para esa fecha le ${left === 1 ? 'queda' : 'quedan'} ${left}. ${confirming} usa una sin cobrarla; una cobrada no se descuenta.`,
  };
}

/** Renders nothing for whoever has no such plan. */
export function PlanAllowanceNotice(question: PlanQuestion) {
  // The error is checked first, so a failed read isn't taken for having no plan. After that,
  // undefined while reading and null for no such plan both render nothing.
  const { data, error } = usePlanAllowance(question);
  if (error) return <Alert kind="warning">No se pudo leer si su plan incluye esta cita.</Alert>;
  if (!data) return null;
  const { title, advice } = wordsFor(data, question);
  return (
    <Alert kind={data.left > 0 ? 'success' : 'info'} title={title}>
      {advice}
    </Alert>
  );
}
