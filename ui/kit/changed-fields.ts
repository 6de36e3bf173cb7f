/** Only what was changed since an editor opened: what others wrote into the rest meanwhile stays. */
export const changedFields = <T extends object>(draft: T, opened: T): Partial<T> =>
  Object.fromEntries(
    Object.entries(draft).filter(
      ([field, value]) => JSON.stringify(value) !== JSON.stringify(opened[field as keyof T]),
    ),
  ) as Partial<T>
