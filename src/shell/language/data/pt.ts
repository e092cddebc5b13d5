/** One file a subsystem, loaded together. */
export const files = import.meta.glob<Record<string, string>>('./pt/*.json', {
  import: 'default',
  eager: true,
})
