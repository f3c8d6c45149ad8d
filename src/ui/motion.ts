/** Whether the user has asked the device for less motion. The tests do so, too. */
export const wantsLessMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;
