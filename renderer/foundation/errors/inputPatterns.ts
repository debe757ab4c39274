export const inputPatterns = {
  email: /^\w+(?:[.-]\w+)*@\w+(?:[.-]\w+)*\.[A-Za-z]{2,}$/,
  /** A link to a shared capture, anywhere in a message. */
  ombrel: /https:\/\/[a-z.-]+\/[tsf|]+\/[A-Za-z0-9=]+/,
};
