/** What the handlers on building pages call. */

/** Just enough of it for the maximum links of the training form. */
function jQuery(element) {
  return {
    closest: (selector) => jQuery(element.closest(selector)),
    find: (selector) => jQuery(element.querySelector(selector)),
    val(value) {
      element.value = value;
    },
  };
}

/** Nobody plays videos here. */
function useBuildingVideoFeature() {}
