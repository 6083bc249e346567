/** What the demo gym pays for: monthly bills, small things out of the drawer, and occasional purchases. */
import type { Pesos } from '@/common/money/cents';
import type { ExpenseCategory, ExpensePaymentMethod, PettyCashCategory } from '@main/powersync/tables/enums';
import type { BranchKey } from './opening-hours';

/**
 * A monthly bill of each branch. The planner recognises its rows by concept, receiver, branch and
 * due date, so changing the concept or receiver here leaves rows already registered but unpaid
 * without their payment step.
 */
export interface Bill {
  concept: string;
  category: ExpenseCategory;
  receiver: string;
  /**
   * Should be a day that every month has, 28 at the latest, as the bill falls due only on days
   * with exactly this number; with 31 it would skip the shorter months.
   */
  dayOfMonth: number;
  /** 'wages': half of the monthly salaries of the branch's staff. */
  amounts: Record<BranchKey, Pesos> | 'wages';
  /** How much the amount varies, as a fraction. */
  swing?: number;
  /** A factor for each month. */
  season?: readonly number[];
  /**
   * Left out, it means a bank transfer; planBill supplies that default.
   */
  method?: ExpensePaymentMethod;
  /** Paid this many days after it is due, so that some bills are overdue. */
  daysLate?: number;
}

/**
 * The pair of amounts is in the order centre, Juriquilla. The extras are spread last, so they add
 * to the basic fields or replace them.
 */
const bill = (
  concept: string,
  category: ExpenseCategory,
  receiver: string,
  dayOfMonth: number,
  [centro, juriquilla]: [Pesos, Pesos],
  more: Partial<Bill> = {},
): Bill => ({ concept, category, receiver, dayOfMonth, amounts: { centro, juriquilla }, ...more });

/**
 * Has no fixed amount: it is worked out from the salaries on record when the expense is
 * registered.
 */
const wages = (concept: string, dayOfMonth: number): Bill => ({
  concept,
  category: 'PAYROLL',
  receiver: 'Personal de la sucursal',
  dayOfMonth,
  amounts: 'wages',
});

/**
 * Twelve factors from January to December, looked up by the month in which the bill is due. For
 * the centre's electricity, May gives 17,500 × 1.45 = 25,375 and December 17,500 × 0.75 = 13,125,
 * before the swing.
 */
const AIR_CONDITIONING = [0.8, 0.85, 1, 1.25, 1.45, 1.35, 1.15, 1.1, 1, 0.9, 0.8, 0.75];
/**
 * Also January to December: the centre's advertising is 6000 × 2.2 = 13,200 in January and 6000 ×
 * 0.7 = 4200 in June, before the swing.
 */
const CAMPAIGNS = [2.2, 1.2, 0.8, 0.9, 0.9, 0.7, 0.7, 1.5, 1.1, 0.7, 1.3, 1.6];

/**
 * The two payrolls share a receiver, and it is their different concepts and days that keep them
 * apart when one is looked up for payment.
 */
export const BILLS: readonly Bill[] = [
  bill('Renta del local', 'SERVICES', 'Inmobiliaria Corregidora', 1, [58_000, 41_000]),
  bill('Publicidad en redes', 'MARKETING', 'Agencia Norte', 5, [6000, 3500], {
    swing: 0.2,
    season: CAMPAIGNS,
    method: 'CARD',
    daysLate: 5,
  }),
  bill('Internet y teléfono', 'SERVICES', 'Telefonía del Centro', 8, [1190, 890], { method: 'CARD' }),
  bill('Mercancía para la tienda', 'INVENTORY', 'Abarrotes La Central', 10, [19_000, 9500], { swing: 0.25 }),
  bill('Luz', 'SERVICES', 'Comisión de electricidad', 12, [17_500, 9800], { swing: 0.08, season: AIR_CONDITIONING }),
  wages('Nómina, primera quincena', 15),
  bill('Impuestos y cuotas', 'OTHERS', 'Despacho contable Olvera', 17, [52_000, 27_000], { swing: 0.12 }),
  bill('Agua', 'SERVICES', 'Comisión de aguas', 18, [6200, 3900], { swing: 0.2, daysLate: 4 }),
  bill('Servicio a las máquinas', 'MAINTENANCE', 'Equipos del Bajío', 23, [8500, 4800], {
    swing: 0.35,
    method: 'CHECK',
    daysLate: 6,
  }),
  wages('Nómina, segunda quincena', 28),
];

/**
 * The last two numbers are the limits between which a whole amount is drawn.
 */
export const PETTY: readonly [concept: string, category: PettyCashCategory, from: Pesos, to: Pesos][] = [
  ['Garrafones de agua', 'SUPPLIES', 120, 240],
  ['Papel para impresora de tickets', 'STATIONERY', 85, 190],
  ['Cloro y jabón', 'CLEANING', 90, 260],
  ['Focos', 'MINOR_MAINTENANCE', 120, 380],
  ['Taxi por refacción', 'TRAVEL', 80, 160],
  ['Volantes', 'LOCAL_PROMOTION', 250, 480],
];

/**
 * A single purchase of the centre. The outcome decides which steps are planned for it: a 'PAID'
 * one is registered, approved and then paid, while a 'PENDING' one stops after registration.
 */
export interface Occasional {
  daysAgo: number;
  concept: string;
  category: ExpenseCategory;
  receiver: string;
  amount: Pesos;
  outcome: 'PENDING' | 'APPROVED' | 'REJECTED' | 'CANCELLED' | 'PAID';
  /** The owner's, with the decision. */
  comments: string | undefined;
}

/**
 * Rows without a seventh value have no comment from the owner. The const assertion keeps
 * categories and outcomes as literals, so they fit the types of Occasional.
 */
const OCCASIONAL_ROWS = [
  [1, 'Reparación de regaderas', 'MAINTENANCE', 'Plomería Ramos', 4800, 'PENDING'],
  [1, 'Bocina para el salón 2', 'OTHERS', 'Audio Centro', 3250, 'PENDING'],
  [2, 'Lona para la fachada', 'MARKETING', 'Impresos Alameda', 2900, 'APPROVED', 'Con el logotipo nuevo'],
  [3, 'Pantalla para la recepción', 'OTHERS', 'Audio Centro', 12_400, 'REJECTED', 'La actual todavía sirve'],
  [4, 'Fumigación', 'MAINTENANCE', 'Control de Plagas Sierra', 1850, 'CANCELLED', 'Se capturó dos veces'],
  [6, 'Tapizado de bancas', 'MAINTENANCE', 'Tapicería El Pueblito', 5600, 'PAID'],
  [41, 'Juego de mancuernas', 'OTHERS', 'Equipos del Bajío', 23_900, 'PAID'],
  [58, 'Anuncio en radio', 'MARKETING', 'Agencia Norte', 15_000, 'REJECTED', 'Fuera del presupuesto'],
  [87, 'Pintura de los vestidores', 'MAINTENANCE', 'Acabados Hércules', 18_300, 'PAID'],
] as const;

/**
 * Destructuring a row of six values leaves comments undefined, which the interface allows.
 */
export const OCCASIONAL: readonly Occasional[] = OCCASIONAL_ROWS.map(
  ([daysAgo, concept, category, receiver, amount, outcome, comments]) => ({
    daysAgo,
    concept,
    category,
    receiver,
    amount,
    outcome,
    comments,
  }),
);
