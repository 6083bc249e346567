/** What the window asks of the `inventory` namespace and what comes back, channel by channel. */

export interface InventoryRequests {
  'inventory:product-image:download': (link: string) => unknown;
}
