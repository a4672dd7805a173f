/** The selection without the item, or with it at the end. */
export const toggled = <Item>(selection: readonly Item[], item: Item): Item[] =>
  selection.includes(item) ? selection.filter((other) => other !== item) : [...selection, item]
