/** The gym's orders to its technicians: a history of services, and one open order in every state. */
import { HOUR_MS } from '@/common/days/time-zones';
import {
  equipment,
  maintenanceOrderAttachments,
  maintenanceOrderCosts,
  maintenanceOrders,
  maintenanceProviders,
} from '@main/powersync/tables/maintenance.tables';
import {
  answerHold,
  changeAgreedCost,
  changeOrder,
  changeWorkPriority,
  confirmOrder,
  logStaffStep,
  registerOrder,
  reopenOrder,
  type WorkOrder,
  type WorkPhoto,
} from '../books/maintenance-orders';
import { createProviderAccount } from '../books/provider-accounts';
import {
  acceptWork,
  declineWork,
  finishWork,
  holdWork,
  resumeWork,
  seeWork,
  startWork,
  writeToGym,
} from '../books/technician-portal';
import type { Bookkeeper } from '../core/bookkeeper';
import { Clock } from '../core/clock';
import { ObjectStorage } from '../core/object-storage';
import type { RowInput } from '../core/rows';
import { LOGO_BYTES } from './branding';
import type { DemoBuilder } from './builder';
import { DEMO_PASSWORD, type Essentials } from './essentials';

/**
 * One move on an order, given the order as it stands at that moment. Functions of the portal that
 * need nothing more, such as seeWork and startWork, serve as steps unwrapped. What a step returns
 * is ignored.
 */
type Step = (keeper: Bookkeeper, order: WorkOrder) => unknown;
type By = 'gym' | 'technician';

const PORTAL_EMAIL = 'servicio@tecnofit.example';

/**
 * Stores the logo as the picture, under a new key in the order's own folder, so two calls for one
 * order give two photos. The result is what finishWork and the attachment row need to refer to it.
 */
function storePhoto(demo: DemoBuilder, orderId: string): WorkPhoto {
  const photo = { r2Key: `maintenance-orders/${orderId}/${demo.newId()}`, mimeType: 'image/png' };
  new ObjectStorage(demo.store, new Clock()).put(demo.gymId, photo.r2Key, photo.mimeType, LOGO_BYTES);
  return photo;
}

/**
 * Needs the branches, the equipment and at least two maintenance providers in the store. The
 * technician's portal account comes first because the steps are booked under it; then come the
 * past services and the orders told step by step.
 */
export function addWorkOrders(demo: DemoBuilder, { accounts, branchIds }: Essentials): void {
  const { store, random } = demo;
  const manager = accounts['gerencia@animo.example']!;
  // Sorting by name fixes who plays which part: the first provider is the technician who acts in
  // the portal, the second the workshop.
  const [technician, workshop] = store.all<{ id: string; name: string; phone: string; user_id: string | null }>(
    'SELECT id, name, phone, user_id FROM maintenance_providers ORDER BY name',
  );
  // An existing account is kept. A new one is dated 400 days ago, well before the oldest service
  // below, which is at most about 150 days old.
  const portalUser =
    technician!.user_id ??
    demo.book(manager, demo.at(demo.daysAgo(400), '12:00'), (keeper) => {
      // The new user's id goes back into the provider's row within the same booking, which ties
      // the account to the provider.
      const user_id = createProviderAccount(keeper, { ...technician!, email: PORTAL_EMAIL }, DEMO_PASSWORD);
      store.update(maintenanceProviders, technician!.id, { user_id, email: PORTAL_EMAIL });
      return user_id;
    });

  const machines = random.shuffled(
    store.all<{ id: string; branch_id: string; category: string }>(
      "SELECT id, branch_id, category FROM equipment WHERE status <> 'RETIRED'",
    ),
  );
  // About one machine in four gets a past service. The filter only selects, so these machines can
  // still get one of the orders below.
  for (const machine of machines.filter(() => random.chance(0.25))) addPastService(machine.id);

  /** Closed by the gym, long ago. */
  function addPastService(equipment_id: string): void {
    // The service ends one to six days after the request. Even a request of 8 days ago that took 6
    // days ended 2 days ago, so no past service lies in the future.
    const ago = random.int(8, 150);
    const requested_at = demo.at(demo.daysAgo(ago), '10:20');
    const completed_at = demo.at(demo.daysAgo(ago - random.int(1, 6)), '16:45');
    // The row is written at once in its final state, not taken through steps as the orders below
    // are. Only its two log entries are booked afterwards.
    const order = demo.add(maintenanceOrders, {
      equipment_id,
      provider_id: random.pick([technician!, workshop!]).id,
      type: random.chance(0.4) ? 'CORRECTIVE' : 'PREVENTIVE',
      status: 'COMPLETED',
      problem_comment: 'Servicio programado',
      requested_by_user_id: manager,
      requested_at,
      notified_at: requested_at,
      completed_at,
      completed_by: 'STAFF',
      reviewed_at: completed_at,
      reviewed_by_user_id: manager,
      resolution_notes: 'Se cambió la pieza y se probó',
      created_at: requested_at,
    });
    // Whole hundreds: a draw of 12 gives 1200.
    const cost = random.int(4, 28) * 100;
    // The cost row takes the order's own id, and the same amount goes into the COMPLETED entry of
    // the log.
    demo.add(maintenanceOrderCosts, { id: order, cost, created_at: requested_at });
    const log = (at: string, kind: string, amount?: number) =>
      demo.book(manager, at, (keeper) =>
        logStaffStep(keeper, store.find(maintenanceOrders, order)!, { kind, amount, data: { pago: 'NONE' } }),
      );
    log(requested_at, 'CREATED');
    log(completed_at, 'COMPLETED', cost);
  }

  // Each order below pops its machine from this list, so no two of them share one. The 15 calls
  // need 15 cardio machines in this branch.
  const here = machines.filter(({ branch_id, category }) => branch_id === branchIds.centro && category === 'CARDIO');
  const hoursAgo = (hours: number) => new Date(demo.now - hours * HOUR_MS).toISOString();

  /** `steps` are given with how many hours ago each was made. */
  function addOrder(
    problem_comment: string,
    requested: number,
    steps: readonly [hours: number, by: By, step: Step][],
    more: RowInput<typeof maintenanceOrders> = {},
  ): void {
    const machine = here.pop();
    // With no machine left the order is skipped without an error, so the last ones in the code are
    // the first to go missing.
    if (!machine) return;
    const requested_at = hoursAgo(requested);
    // `more` is spread last, so it can replace the defaults: `provider_id: null` leaves an order
    // without a technician.
    const id = demo.add(maintenanceOrders, {
      equipment_id: machine.id,
      provider_id: technician!.id,
      type: 'CORRECTIVE',
      problem_comment,
      requested_by_user_id: manager,
      requested_at,
      created_at: requested_at,
      ...more,
    });
    // Looks only at the priority that an order starts with, not at one raised by a later step.
    if (more.priority === 'HIGH') store.update(equipment, machine.id, { status: 'OUT_OF_SERVICE' });
    // Read again for each step, because the one before has changed the row and a kept copy would
    // be out of date.
    const orderNow = () => store.find(maintenanceOrders, id)!;
    demo.book(manager, requested_at, (keeper) => registerOrder(keeper, orderNow()));
    // The steps run as listed and are not sorted, so their hours must fall from one to the next
    // and stay below `requested`: 27, 26, 25, 24 for an order of 28 hours ago.
    for (const [hours, by, step] of steps)
      demo.book(by === 'gym' ? manager : portalUser, hoursAgo(hours), (keeper) => step(keeper, orderNow()));
  }

  const agree =
    (cost: number): Step =>
    (keeper, order) =>
      changeAgreedCost(keeper, order, cost);
  // A negative count looks ahead: visitIn(1) is tomorrow and visitIn(-3) a visit due three days
  // ago. The days count from the demo's today, not from the hour of the step.
  const visitIn =
    (days: number): Step =>
    (keeper, order) =>
      acceptWork(keeper, order, demo.daysAgo(-days));
  const say =
    (text: string): Step =>
    (keeper, order) =>
      logStaffStep(keeper, order, { kind: 'COMMENT', body: text });

  addOrder('Se traba a ratos', 3, [], { provider_id: null });
  addOrder('Hace ruido a velocidad alta', 30, [
    [6, 'technician', (keeper, order) => declineWork(keeper, order, 'Esta semana no tengo quien vaya.')],
  ]);
  // The one order that starts as HIGH, so its machine goes out of service. The query at the end
  // finds it by this text, and the two must change together.
  addOrder('La pantalla no enciende', 5, [], { priority: 'HIGH' });
  addOrder('Revisión general', 50, [], { provider_id: workshop!.id, type: 'PREVENTIVE', priority: 'LOW' });
  addOrder('Vibra demasiado', 2, [[0.5, 'technician', seeWork]]);
  addOrder('El freno no responde', 28, [
    [27, 'gym', agree(900)],
    [26, 'technician', visitIn(1)],
    [25, 'technician', (keeper, order) => writeToGym(keeper, order, '¿A qué hora hay menos gente?')],
    [24, 'gym', say('Entre las dos y las cuatro de la tarde.')],
  ]);
  // About four days ago the visit was set for three days ago, then moved to two days ago. Both
  // days have passed and no work has started, so the order is late.
  addOrder('La consola se apaga sola', 100, [
    [98, 'technician', visitIn(-3)],
    [73, 'technician', visitIn(-2)],
  ]);
  addOrder('Servicio programado', 54, [[3, 'technician', startWork]], { type: 'PREVENTIVE' });
  // The technician asks for 2450 against the agreed 1200, and no step answers the hold.
  addOrder('Se detiene a los diez minutos', 76, [
    [75, 'gym', agree(1200)],
    [74, 'gym', (keeper, order) => changeWorkPriority(keeper, order, 'HIGH')],
    [52, 'technician', startWork],
    [
      4,
      'technician',
      (keeper, order) =>
        holdWork(keeper, order, { reason: 'PARTS', note: 'Hay que cambiar la tarjeta. ¿La pido?', amount: 2450 }),
    ],
  ]);
  // Here the gym has answered the hold, but no resumeWork follows.
  addOrder('Rechina al arrancar', 96, [
    [95, 'technician', startWork],
    [
      72,
      'technician',
      (keeper, order) => holdWork(keeper, order, { reason: 'ACCESS', note: 'Necesito la máquina libre una mañana.' }),
    ],
    [70, 'gym', (keeper, order) => answerHold(keeper, order, 'APPROVED', 'El jueves, antes de abrir.')],
  ]);
  // Finished at 1850 against the agreed 1500, with the reason in `amountNote`, and not yet
  // confirmed by the gym. The photos are stored inside the step because their keys need the
  // order's id.
  addOrder('Patina con carga', 120, [
    [119, 'gym', agree(1500)],
    [100, 'technician', startWork],
    [
      5,
      'technician',
      (keeper, order) =>
        finishWork(keeper, order, {
          notes: 'Se cambió el rodamiento y se lubricó el eje.',
          amount: 1850,
          amountNote: 'la refacción subió de precio',
          photos: [storePhoto(demo, order.id), storePhoto(demo, order.id)],
        }),
    ],
  ]);
  // Finished without a startWork step or an agreed cost before it.
  addOrder('Servicio programado', 140, [
    [
      28,
      'technician',
      (keeper, order) => finishWork(keeper, order, { notes: 'Limpieza, ajuste y lubricación.', amount: 650 }),
    ],
  ]);
  addOrder('Se afloja un soporte', 170, [
    [150, 'technician', (keeper, order) => finishWork(keeper, order, { notes: 'Se apretó.', amount: 300 })],
    [148, 'gym', (keeper, order) => reopenOrder(keeper, order, 'Se volvió a aflojar al día siguiente.')],
  ]);
  // The longest path: agreed, started, held, refused, resumed, finished and confirmed. No other
  // order here reaches confirmOrder.
  addOrder('No marca la distancia', 200, [
    [190, 'gym', agree(800)],
    [170, 'technician', startWork],
    [
      168,
      'technician',
      (keeper, order) => holdWork(keeper, order, { reason: 'OTHER', note: 'Llega mañana el sensor.' }),
    ],
    [160, 'gym', (keeper, order) => answerHold(keeper, order, 'REJECTED', 'Ya tenemos uno en la bodega.')],
    [150, 'technician', resumeWork],
    [149, 'technician', (keeper, order) => finishWork(keeper, order, { notes: 'Sensor nuevo.', amount: 800 })],
    [
      140,
      'gym',
      (keeper, order) => confirmOrder(keeper, order, { payment: 'PENDING', amount: 800, expenseId: demo.newId() }),
    ],
  ]);
  addOrder('Pedido por error', 80, [
    [
      79,
      'gym',
      (keeper, order) => changeOrder(keeper, order, { status: 'CANCELLED', cancelled_at: hoursAgo(79) }, undefined),
    ],
  ]);

  // What the one who asked saw.
  const broken = store.get<WorkOrder>(
    "SELECT * FROM maintenance_orders WHERE problem_comment = 'La pantalla no enciende'",
  );
  // The order is missing if the cardio machines ran out before it was added.
  if (!broken) return;
  const { r2Key, mimeType } = storePhoto(demo, broken.id);
  // Dated as the request itself and uploaded by staff, so the photo belongs to the report of the
  // fault and not to the technician's work.
  demo.add(maintenanceOrderAttachments, {
    order_id: broken.id,
    r2_key: r2Key,
    mime_type: mimeType,
    uploaded_by_kind: 'STAFF',
    uploaded_by_user_id: manager,
    created_at: broken.requested_at!,
  });
}
