/** What the server's answer about a member's plan means for one class. */
import type { MemberClassAccess } from '@/common/server/class-enrollments-service';

export type ClassAccessReason = 'limite' | 'tipo_no_incluido' | 'sin_membresia' | 'membresia_vencida' | 'desconocido';

/** Parts of the server's reasons. The order counts: "Class type template not found" is no missing membership. */
const NEEDLES: readonly (readonly [ClassAccessReason, readonly string[]])[] = [
  ['membresia_vencida', ['expired']],
  ['tipo_no_incluido', ['does not grant access', 'class_type_not_included', 'template not found']],
  ['sin_membresia', ['no_member', 'not found', 'not active', 'no active membership']],
  ['limite', ['limit']],
];

export function classAccessReasonOf({ monthlyLimit, remainingClasses, reason }: MemberClassAccess): ClassAccessReason {
  if (monthlyLimit != null && remainingClasses === 0) return 'limite';
  const text = reason?.toLowerCase() ?? '';
  return NEEDLES.find(([, needles]) => needles.some((needle) => text.includes(needle)))?.[0] ?? 'desconocido';
}

const TITLES: Readonly<Record<ClassAccessReason, string>> = {
  limite: 'Límite alcanzado',
  tipo_no_incluido: 'Tipo de clase no incluido',
  sin_membresia: 'Sin membresía activa',
  membresia_vencida: 'Membresía expirada',
  desconocido: 'Requiere pago',
};

export function refusalTexts(access: MemberClassAccess): { title: string; line: string } {
  const reason = classAccessReasonOf(access);
  const ofLimit = access.monthlyLimit
    ? `Ha utilizado sus ${access.monthlyLimit} clases de este tipo en este período`
    : 'Ha agotado su cupo de clases de este tipo en este período';
  return {
    title: TITLES[reason],
    line: reason === 'limite' ? ofLimit : 'Esta clase se agregará al carrito para cobro',
  };
}

/** Whoever buys a membership in the same visit would pay for a class that it may cover. */
export const mayBeCoveredOnceRenewed = (access: MemberClassAccess): boolean =>
  ['membresia_vencida', 'sin_membresia'].includes(classAccessReasonOf(access));

const quotaText = (remaining: number | null | undefined): string =>
  remaining == null
    ? 'Acceso ilimitado'
    : `${remaining} ${remaining === 1 ? 'clase restante' : 'clases restantes'} este período`;

export const classAccessSummary = ({ membershipName, remainingClasses }: MemberClassAccess): string =>
  [membershipName, quotaText(remainingClasses)].filter(Boolean).join(' • ');

/** After the enrolment took one class; undefined when the answer told no number. */
export const quotaAfterEnrolling = ({ remainingClasses }: MemberClassAccess): string | undefined =>
  remainingClasses === undefined
    ? undefined
    : quotaText(remainingClasses === null ? null : Math.max(0, remainingClasses - 1));
