/** Fills an empty database with the demo gym. Everything is dated relative to `now`; catch-up.ts continues from there. */
import { classifyProducts } from '../books/count-classes';
import { createDeskTimesTable } from '../books/desk-times';
import type { Store } from '../core/store';
import { addAdjustments } from './adjustments';
import { addAgreements } from './agreements';
import { addAppLinks } from './app-links';
import { addAppointments } from './appointments';
import { addAttendance } from './attendance';
import { addBranchSettings } from './branch-settings';
import { DemoBuilder } from './builder';
import { addCatalogue, addUnits } from './catalogue';
import { markFilled } from './catch-up';
import { addChallenges } from './challenges';
import { addCounterSales } from './counter';
import { planCounts } from './counts';
import { addCustomRoles } from './custom-roles';
import { addDocuments } from './documents';
import { addEarlierVisits, addEntries } from './door';
import { addEssentials } from './essentials';
import { addOccasionalExpenses, addRoutineExpenses } from './expenses';
import { addLoans, addLockers, addTasks, addMaintenance } from './facilities';
import { addJukebox } from './jukebox';
import { addMembers, freezeSomeMemberships, updateMemberRecords } from './members';
import { addNotices } from './notices';
import { addPartnerCredentials } from './partner-credentials';
import { planPayroll } from './payroll';
import { addColonies, People } from './people';
import { addProductPictures } from './product-pictures';
import { addPromotions } from './promotions';
import { planPurchaseOrders } from './purchase-orders';
import { addClasses } from './schedule';
import { addSignIns } from './sign-ins';
import { addStaff, readCashiers } from './staff';
import { completeStaffRecords } from './staff-records';
import { openStockLedger } from './stock-ledger';
import { addTerminalNumbers } from './terminal-numbers';
import { Till } from './till';
import { addUploadReports } from './upload-reports';
import { addWorkOrders } from './work-orders';

/** Without members the gym has only what a desk needs: branches, roles, accounts and the catalogues of all gyms. */
export function fillDemo(
  store: Store,
  now: number,
  memberCount: number,
  productCount?: number,
  orderCount?: number,
): void {
  // Runs before the fill and whatever the member count, so a gym without members has the table
  // too.
  createDeskTimesTable(store);
  const demo = new DemoBuilder(store, now);
  demo.fill(() => {
    // Comes first because many later steps work with the branch ids and accounts in its result.
    const gym = addEssentials(demo);
    // Returning here leaves out the till and markFilled as well, and productCount and orderCount
    // then have no effect.
    if (memberCount === 0) {
      addColonies(demo);
      addUnits(demo);
      return;
    }
    const people = new People(demo);
    const staff = addStaff(demo, gym, people);
    const catalogue = addCatalogue(demo, gym, productCount);
    addProductPictures(demo);
    // One till is handed through the steps from members to payroll, and what it took in is written
    // once, further down. The staff must exist before readCashiers looks for the cashiers.
    const till = new Till(demo, gym.branchIds, readCashiers(demo));
    const members = addMembers(demo, gym, people, till, memberCount);
    // The needs that come out of the counter sales go into the purchase orders, so the sales have
    // to be made first.
    const needs = addCounterSales(demo, till, catalogue.products, members);
    planPurchaseOrders(demo, gym, till, catalogue, needs, orderCount);
    planCounts(demo, gym, till, catalogue);
    openStockLedger(demo, gym);
    addRoutineExpenses(demo, gym, till, memberCount);
    addOccasionalExpenses(demo, gym, till);
    planPayroll(demo, gym, till);
    // The sales are booked with the discounts that the gym had on their day.
    addAgreements(demo, gym, members);
    addPromotions(demo);
    // Has to wait for payroll, the last step that is given the till. Steps below rely on booked
    // sales: freezing, for one, looks up periods in the membership history.
    till.write();
    demo.book('', demo.at(demo.daysAgo(1), '03:00'), classifyProducts);
    // Freezing comes after the till has written, since it needs the stored period, and before
    // updateMemberRecords, which brings the member's record in line with the periods. It also
    // shortens `until` and clears `isCurrent` in the shared list, so the steps below that are
    // given the members must come later.
    freezeSomeMemberships(demo, members);
    updateMemberRecords(demo, members);
    addEarlierVisits(demo, members);
    addEntries(demo, gym, members);
    addAttendance(demo, gym);
    addClasses(demo, gym, staff, members);
    addAppointments(demo, gym, people, members);
    addLockers(demo, gym, members);
    addLoans(demo, gym, members);
    addMaintenance(demo, gym);
    addWorkOrders(demo, gym);
    addTasks(demo, gym);
    addAppLinks(demo);
    completeStaffRecords(demo, gym, people);
    addChallenges(demo, gym);
    addDocuments(demo, gym);
    addNotices(demo, gym);
    addPartnerCredentials(demo);
    addAdjustments(demo, gym, members);
    addSignIns(demo, gym);
    addTerminalNumbers(demo, gym);
    addCustomRoles(demo, gym);
    addBranchSettings(demo, gym);
    addJukebox(demo, gym);
    addUploadReports(demo, gym);
    // Stays last, so that the mark is set when the records are in place.
    markFilled(demo);
  });
}
