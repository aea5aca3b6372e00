/**
 * SQL for the category of each `line` of many bills. The database finds those of all items first: looking up item,
 * product and category for each line of a year takes longer than reading the lines.
 */
export const WITH_CATEGORIES = `
  LEFT JOIN (
    SELECT item.id, category.name FROM stock item
    JOIN stock_groups product ON product.id = item."group"
    JOIN item_categories category ON category.id = product.category
  ) categorized ON categorized.id = line.product_id`;

/** An item's present category counts; the recorded one only on lines without an item. */
export const CATEGORY_NAME = `
  coalesce(categorized.name, (SELECT name FROM item_categories WHERE id = line.category_id), '')`;
