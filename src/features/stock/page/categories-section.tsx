/** The inventory's tab of categories: their table, or how a gym without any starts. */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { TabSection } from '@/common/page/tab-section';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { AddCategoryDialog } from '@/features/inventory/categories/public/add-category-dialog';
import { CategoriesEmptyState } from '@/features/inventory/categories/public/categories-empty-state';
import { CategoriesTab } from '@/features/inventory/categories/public/categories-tab';
import { CategoryStyleSuggestion } from '@/features/inventory/categories/public/category-style-suggestion';
import { useProductCategoryLookup } from '@/features/inventory/categories/public/product-categories';

/**
 * The empty state stands in place of the whole section, so its title and the "Agregar Categoría"
 * button are absent while a gym starts out.
 */
export function CategoriesSection() {
  // Undefined until the lookup has answered. Undefined is not a length of 0, so a section still
  // loading shows the table and not the start for gyms without categories.
  const { data: categories } = useProductCategoryLookup();
  // Set by the empty state while it is at work. Without it, the first category created would raise
  // the length from 0 to 1 and take the empty state off the screen before it had finished.
  const [isStarting, setStarting] = useState(false);
  const [isAdding, setAdding] = useState(false);
  // With 3 categories and isStarting true the empty state stays, now with hasCategories true; when
  // isStarting falls back to false, the table takes over.
  if (isStarting || categories?.length === 0)
    return (
      <Card>
        <CategoriesEmptyState onWorkingChange={setStarting} hasCategories={Boolean(categories?.length)} />
      </Card>
    );
  return (
    <TabSection
      title="Categorías"
      description="Organiza tus productos y servicios en categorías."
      buttons={
        <PermissionGuard access="resources.inventory.categories.create">
          <Button icon={<Plus aria-hidden />} onClick={() => setAdding(true)}>
            Agregar Categoría
          </Button>
        </PermissionGuard>
      }
    >
      <CategoryStyleSuggestion />
      <CategoriesTab />
      <AddCategoryDialog open={isAdding} onOpenChange={setAdding} />
    </TabSection>
  );
}
