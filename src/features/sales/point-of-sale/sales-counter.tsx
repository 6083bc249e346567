/** The selling side of the sales screen: search, scanner, quick sales and the catalogue. */
import { PackageSearch } from 'lucide-react';
import { memo, useCallback, useMemo, useRef, useState } from 'react';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useGymContext } from '@/common/session/use-gym-context';
import { KeyHint } from '@/common/ui/controls/kbd';
import { Card } from '@/common/ui/display/card';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import type { KeyRun } from '@/common/ui/key-burst';
import {
  useActiveProductCategories,
  useCategoryConfigs,
} from '@/features/inventory/products/public/use-active-product-categories';
import { useChargeInProgress } from '@/features/sales/cart/public/use-charge-runner';
import { useCartOperations } from '@/features/sales/cart/public/use-pos-cart';
import type { CashRegisterSession } from '@/features/sales/drawer/public/cash-sessions';
import { useBranchFeeConfigQuery } from '@/features/settings/branches/public/branches';
import { useBestSellerUnits } from './best-sellers';
import { groupByVariantGroup, variantsByGroup } from './catalog-entries';
import { CatalogGrid } from './catalog-grid';
import { guardarOrdenDelCatalogo, leerOrdenDelCatalogo } from './catalog-order';
import { useCatalogProducts } from './catalog-products';
import { CatalogSortMenu } from './catalog-sort-menu';
import { type CatalogStart, CatalogStartDialogs } from './catalog-start-dialogs';
import { categoryChips } from './category-chips';
import { CategoryFilterBar } from './category-filter-bar';
import { DEFAULT_PRODUCT_CATEGORIES } from './default-categories';
import { EmptyCatalogState } from './empty-catalog-state';
import { MembershipPickerDialog } from './membership-picker-dialog';
import { ProductSearchBar } from './product-search-bar';
import { QuickSales } from './quick-sales';
import { hasCode, isScannedCode } from './scanned-code';
import { searchChoice } from './search-choice';
import { useCatalogSearch } from './use-catalog-search';
import { usePosBarcodeScanner } from './use-pos-barcode-scanner';
import { useSelling } from './use-selling';
import { VariantPickerDialog } from './variant-picker-dialog';

interface SalesCounterProps {
  /** Undefined until it is read, and when it can't be. */
  session: CashRegisterSession | null | undefined;
  isReadingSession: boolean;
  /** The member whom another screen handed over. */
  memberName: string | undefined;
  /**
   * The parent holds this state, so the picker opens and closes only through the callback below.
   */
  isChoosingMembership: boolean;
  onChoosingMembershipChange: (isChoosing: boolean) => void;
  /** Moves the focus on into the cart. */
  onMembershipChosen: () => void;
}

/** How the catalogue looks in a gym without categories of its own. */
function useLooks() {
  // Read even when the defaults win, because hooks can't be called conditionally. The choice hangs
  // on the active categories: with none active, the defaults replace the gym's own looks entirely.
  const own = useCategoryConfigs();
  return useActiveProductCategories().length > 0 ? own : DEFAULT_PRODUCT_CATEGORIES;
}

/** Memoized: a change of the cart renders only the tiles that it concerns. */
export const SalesCounter = memo(function SalesCounter(props: SalesCounterProps) {
  // The memo compares props by identity, so a callback that the parent makes anew on each render
  // would undo it.
  const {
    session,
    isReadingSession,
    memberName,
    isChoosingMembership,
    onChoosingMembershipChange,
    onMembershipChosen,
  } = props;
  // The error and the retry go on to useSelling rather than being shown here. While the fees are
  // undefined, the top-up button stays hidden.
  const { data: fees, error: feesError, refetch: retryFees } = useBranchFeeConfigQuery(useGymContext().branchId);
  const isCharging = useChargeInProgress();
  const navigate = useAppNavigate();
  const categories = useLooks();
  // Until these are read there are no entries and the spinner shows, even if the products are
  // already there, so the grid never appears in an order that lacks them.
  const unitsSold = useBestSellerUnits();
  const { products, isRead, isLoading, error, retry } = useCatalogProducts();
  const search = useCatalogSearch(products);
  const { searchQuery, activeCategory, filteredProducts } = search;
  // Passed as a function, not called, so React reads the saved order once on mounting instead of
  // on each render.
  const [order, setOrder] = useState(leerOrdenDelCatalogo);
  const start = useDialogFor<CatalogStart>();
  // Holds the id rather than the variants, so the dialog shows the products as they are now. If
  // the group drops out of the catalogue, the lookup finds nothing and the dialog closes.
  const [openGroupId, setOpenGroupId] = useState<string | null>(null);
  const searchField = useRef<HTMLInputElement>(null);
  const catalog = useRef<HTMLFieldSetElement>(null);

  // Built from all products, not the filtered ones, so a search doesn't take chips away.
  const chips = useMemo(() => categoryChips(products, categories), [products, categories]);
  // Also from all products: a group whose search matches a single variant can still offer the rest
  // in its picker.
  const variants = useMemo(() => variantsByGroup(products), [products]);
  const entries = useMemo(
    () => (unitsSold ? groupByVariantGroup(filteredProducts, variants, order, unitsSold) : []),
    [filteredProducts, variants, order, unitsSold],
  );
  // Spaces alone don't count as a search, so the empty notice then speaks of the category or the
  // catalogue instead.
  const isSearched = searchQuery.trim() !== '';
  // One value feeds both the tile marked as found and what Enter takes, so the cashier gets the
  // entry that is marked.
  const choice = useMemo(() => searchChoice(entries, searchQuery), [entries, searchQuery]);

  const selling = useSelling({
    cart: useCartOperations(),
    session,
    isReadingSession,
    fees,
    retryFees: feesError && retryFees,
    products,
    isCatalogRead: isRead,
    memberName,
    // Clears the category as well as setting the text, because a category left active would hide
    // matches that belong to another one.
    showMatches(code) {
      search.setActiveCategory('');
      search.setSearchQuery(code);
    },
  });
  const { reportScan } = usePosBarcodeScanner({
    onScan: selling.scan,
    // A new product has fields of its own for a code.
    enabled: !start.dialog.open,
    // Looks through the whole catalogue, so a code is recognised whatever search or category is
    // active.
    isProductCode: (code) => products.some((product) => hasCode(product, code)),
  });

  // Kept stable across renders, as it is handed to the grid. Selecting the text lets the next
  // keystroke replace it.
  const focusSearch = useCallback(() => {
    searchField.current?.focus();
    searchField.current?.select();
  }, []);

  // Runs when the search is submitted, and decides whether the last keys were a scan or a search.
  // A scan is cut from the field and passed on; otherwise the marked entry is taken.
  const takeFound = (run: KeyRun) => {
    search.handleSearch();
    // With "agua 7501" in the field and "7501" as the run, the last four characters go and "agua "
    // remains. The early return keeps the scan from also adding the entry that was marked for that
    // text.
    if (isScannedCode(run, searchQuery, products)) {
      // What was typed before the scan stays.
      search.setSearchQuery(searchQuery.slice(0, -run.text.length));
      reportScan(run.text);
      return;
    }
    // The next search or scan replaces the text.
    searchField.current?.select();
    // The search field lies outside the fieldset that a charge disables, so Enter still arrives
    // here and has to be refused. The text is selected before this check, so it can be replaced
    // even when nothing was found.
    if (!choice || isCharging) return;
    // A single product goes straight into the cart. A group has no product to add yet, so its
    // picker opens instead.
    if (choice.product) void selling.addProductFromCatalog(choice.product);
    else if (choice.entry.tipo === 'grupo') setOpenGroupId(choice.entry.grupo.id);
  };

  // Undefined both when no group was chosen and when the chosen one no longer exists; the dialog
  // is closed in either case.
  const openGroup = openGroupId === null ? undefined : variants.get(openGroupId);
  return (
    <Card data-main-card="till" className="group/counter min-h-0 flex-1 overflow-hidden">
      {/* Where the buttons wrap, the search's result count needs room above them. */}
      <div className="flex flex-wrap gap-x-2 gap-y-5 px-4 pt-4">
        <ProductSearchBar
          ref={searchField}
          searchQuery={searchQuery}
          onSearchChange={search.setSearchQuery}
          onSearch={takeFound}
          onClear={search.clearSearch}
          onDown={() => catalog.current?.querySelector<HTMLElement>('[data-tile]:enabled')?.focus()}
          isSearching={search.isSearching}
          resultCount={search.resultCount}
        />
        <QuickSales
          selling={selling}
          sellsTopups={fees?.topupCommissionRate != null}
          isCharging={isCharging}
          onChooseMembership={() => onChoosingMembershipChange(true)}
        />
      </div>

      {products.length === 0 || !unitsSold ? (
        error ? (
          <FailedNotice what="los productos" message={error.message} retry={retry} />
        ) : isLoading || !unitsSold ? (
          <LoadingSpinner text="Cargando productos..." className="m-auto" />
        ) : (
          <EmptyCatalogState
            onImport={() => navigate(ROUTES.INVENTORY.IMPORT)}
            onAddCategories={() => start.show('categories')}
            onCreateProduct={() => start.show('product')}
          />
        )
      ) : (
        <>
          <div className="flex items-center gap-2 px-4 pt-5 pb-1">
            {chips.length > 0 && (
              <CategoryFilterBar
                chips={chips}
                total={products.length}
                activeId={activeCategory}
                onChange={search.setActiveCategory}
              />
            )}
            <div className="ml-auto">
              <CatalogSortMenu
                order={order}
                onChange={(chosen) => {
                  // The state reorders the grid now; the saved copy is what the next mount starts
                  // from. Leaving out either would lose one of the two.
                  setOrder(chosen);
                  guardarOrdenDelCatalogo(chosen);
                }}
              />
            </div>
          </div>
          <fieldset ref={catalog} disabled={isCharging} aria-busy={isCharging} className="contents">
            {entries.length === 0 ? (
              <EmptyNotice
                icon={<PackageSearch aria-hidden />}
                title={
                  isSearched
                    ? 'No se encontraron productos que coincidan con tu búsqueda'
                    : activeCategory
                      ? 'No hay productos en esta categoría'
                      : 'No hay productos disponibles'
                }
              />
            ) : (
              <CatalogGrid
                entries={entries}
                categories={categories}
                onAdd={selling.addProductFromCatalog}
                onRemoveOne={selling.removeOne}
                onChoose={setOpenGroupId}
                onLeave={focusSearch}
                foundAt={choice?.at ?? -1}
                listKey={`${order} ${activeCategory} ${searchQuery}`}
              />
            )}
          </fieldset>
          <footer className="flex flex-wrap gap-x-4 gap-y-1 border-t border-line px-4 py-2">
            <KeyHint keys={['/']}>buscar</KeyHint>
            <KeyHint keys={['Enter']}>agregar</KeyHint>
            <KeyHint keys={['↑', '↓']}>moverse</KeyHint>
            <KeyHint keys={['Alt', 'V']}>visita</KeyHint>
            {/* Only on a product's tile. Its space stays reserved, so that the grid doesn't move. */}
            <span className="invisible flex group-has-[[data-product]:focus-within]/counter:visible">
              <KeyHint keys={['+', '−']}>cantidad</KeyHint>
            </span>
          </footer>
        </>
      )}

      <VariantPickerDialog
        open={openGroup !== undefined}
        onOpenChange={(isOpen) => isOpen || setOpenGroupId(null)}
        group={openGroup?.[0]?.variantGroup ?? null}
        variants={openGroup ?? []}
        category={openGroup && categories[openGroup[0]!.categoryId]}
        onAdd={(product) => void selling.addProductFromCatalog(product, { silencioso: true })}
        onRemoveOne={selling.removeOne}
      />
      {/* Not in the empty state, which ends while the first product is still being saved. */}
      <CatalogStartDialogs start={start.subject} {...start.dialog} />
      <MembershipPickerDialog
        open={isChoosingMembership}
        onOpenChange={onChoosingMembershipChange}
        onSelectMembership={selling.addMembership}
        onDone={onMembershipChosen}
      />
    </Card>
  );
});
