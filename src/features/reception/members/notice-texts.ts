/** How an expiry or a birthday is told, to reception and in the notice to the member. */

/** "Plan Mensual"; a name that already says so stays as it is. */
export function planLabel(plan: string): string {
  const name = plan.trim();
  if (name === '' || name.toLowerCase() === 'sin plan') return 'Sin plan';
  return /^plan\b/i.test(name) ? name : `Plan ${name}`;
}

function expiryPhrase(days: number): string {
  const whole = Math.trunc(days);
  if (whole === -1) return 'venció ayer';
  if (whole < 0) return `venció hace ${-whole} días`;
  if (whole === 0) return 'vence hoy';
  return whole === 1 ? 'vence mañana' : `vence en ${whole} días`;
}

export function expiryDayLabel(days: number): string {
  if (days === 0) return 'Hoy';
  if (days === 1) return 'Mañana';
  return days < 0 ? `Hace ${-days} ${days === -1 ? 'día' : 'días'}` : `En ${days} días`;
}

export interface NoticeSeed {
  /** Of the factory template. */
  templateId: string;
  /** Tells whoever writes what the notice is about. */
  contexto: string;
}

export function expiryNoticeSeed(plan: string, days: number): NoticeSeed {
  const label = planLabel(plan);
  return {
    templateId: days < 0 ? 'seed-membresia-vencida' : 'seed-membresia-por-vencer',
    contexto: label === 'Sin plan' ? expiryPhrase(days) : `${label} · ${expiryPhrase(days)}`,
  };
}

export function birthdayNoticeSeed(age: number): NoticeSeed {
  const isPlausible = Number.isInteger(age) && age >= 1 && age <= 120;
  return { templateId: 'seed-cumpleanos', contexto: isPlausible ? `cumple ${age} años hoy` : 'cumple años hoy' };
}
