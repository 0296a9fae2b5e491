/** Reads a value from outside; returns undefined for one that can't be used. */
export type Read<T> = (value: unknown) => T | undefined

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const text: Read<string> = value => {
  if (typeof value === 'number') return String(value)
  return typeof value === 'string' && value ? value : undefined
}

export const number: Read<number> = value => {
  const read = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof read === 'number' && Number.isFinite(read) ? read : undefined
}

export const flag: Read<boolean> = value => (typeof value === 'boolean' ? value : undefined)

/** A truth as the cloud may write it: 1, for example. */
export const truthy: Read<boolean> = value => (value == null ? undefined : Boolean(value))

/** A number or text that is later sent back, and so keeps its type. */
export const mark: Read<string | number> = value => (typeof value === 'number' ? value : text(value))

/** A time in milliseconds; some services send it as text. An invalid date couldn't be shown and is dropped. */
export const time: Read<number> = value =>
  number(new Date(number(value) ?? (typeof value === 'string' ? value : NaN)).getTime())

/** An address that a browser may open. */
export const webAddress: Read<string> = value =>
  typeof value === 'string' && /^https?:\/\//i.test(value) && URL.canParse(value) ? value : undefined

export const oneOf =
  <T extends string>(...known: T[]): Read<T> =>
  value =>
    known.find(one => one === value)

export const listOf =
  <T>(read: Read<T>): Read<T[]> =>
  value =>
    Array.isArray(value) ? value.map(read).filter(item => item !== undefined) : undefined

/** A record's known fields; those without a usable value are left out. */
export function fieldsOf<T>(readers: { [Field in keyof Required<T>]: Read<T[Field]> }): Read<Partial<T>> {
  const fields = Object.entries(readers) as [string, Read<unknown>][]
  return value => {
    if (!isRecord(value)) return undefined
    return Object.fromEntries(
      fields.map(([name, read]) => [name, read(value[name])]).filter(([, read]) => read !== undefined),
    ) as Partial<T>
  }
}

/** Like `fieldsOf`, but fields of other names pass as they are: for records that are sent back. */
export function openFieldsOf<T>(readers: { [Field in keyof Required<T>]: Read<T[Field]> }): Read<Partial<T>> {
  const read = fieldsOf<T>(readers)
  return value => {
    const known = read(value)
    const others = Object.entries(value ?? {}).filter(([name]) => !Object.hasOwn(readers, name))
    return known && { ...Object.fromEntries(others), ...known }
  }
}

/** Fills missing fields from `standard`. A record without an id can't be used. */
export const identified =
  <T extends { id: string }>(read: Read<Partial<T>>, standard: () => Omit<T, 'id'>): Read<T> =>
  value => {
    const record = read(value)
    return record?.id === undefined ? undefined : ({ ...standard(), ...record } as T)
  }

/** A record whose keys can be any; entries without a usable value are left out. */
export const mapOf =
  <T>(read: Read<T>): Read<Record<string, T>> =>
  value =>
    isRecord(value)
      ? Object.fromEntries(
          Object.entries(value).flatMap(([key, entry]) => {
            const item = read(entry)
            return item === undefined ? [] : [[key, item]]
          }),
        )
      : undefined
