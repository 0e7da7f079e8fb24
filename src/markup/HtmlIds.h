// The numbers under which the engine knows the tags and attributes of page markup: from the parser on nobody
// compares names. Views, styles and scripts rely on these very numbers.
#pragma once

/// What an element is to those who don't know its tag.
enum class TagKind : char {
    Silent,  // makes no view: the element around it reads it, or nobody does
    Inline,  // only changes how the text in it looks; see Element::fontTagId
    Leaf,    // a text, a picture, a control
    Reader,  // a leaf that reads what it holds itself, by names of its own
    Box,     // holds other elements, and is painted by the view around it
    Frame,   // holds other elements in a native view of its own
};

/// The kind of an element. Not every number is in use.
enum _HTMLID : int {
    TagUnknown = -1,
#define TAG(id, number, name, kind) id = number,
#include "markup/HtmlTags.inc"
#undef TAG
    TagInline = TagFont,  // an element made from "b", "i", "a" and the like; see Element::fontTagId
};

// clang-format off
/// The number under which an attribute's value is stored.
enum HtmlAttrId : int {
    AttrUnknown = -1,
    AttrName = 200, AttrValue = 201, AttrIsoav = 202, AttrClass = 203, AttrLandclass = 204,
    AttrLandstyle = 205, AttrWidth = 206, AttrHeight = 207, AttrType = 208, AttrCanclose = 209,
    AttrSize = 210, AttrColor = 211, AttrAbbr = 212, AttrColspan = 213, AttrRowspan = 214,
    AttrShownum = 215, AttrSipup = 216, AttrBorder = 217, AttrCellpadding = 218, AttrCellspacing = 219,
    AttrFixedrow = 220, AttrFixedcol = 221, AttrBordercolor = 222, AttrAlign = 224, AttrValign = 225,
    AttrBgcolor = 226, AttrRbgcolor = 227, AttrCols = 228, AttrRows = 229, AttrReadonly = 230,
    AttrHref = 231, AttrOnclick = 233, AttrOnlongclick = 234, AttrLongtarget = 235, AttrOnchange = 236,
    AttrChecked = 237, AttrDisabled = 238, AttrHideprocess = 239, AttrAction = 240, AttrMethod = 241,
    AttrEnctype = 242, AttrSuccess = 243, AttrFail = 244, AttrAcceptCharset = 245, AttrAlt = 246,
    AttrId = 247, AttrIslogin = 248, AttrTabindex = 249, AttrOnfocus = 250, AttrMultiple = 251,
    AttrSelected = 252, AttrCaption = 253, AttrTitleval = 254, AttrIconsrc = 255, AttrTarget = 256,
    AttrDuration = 257, AttrBackground = 259, AttrMenutype = 260, AttrStyle = 261, AttrOn = 262,
    AttrFocussrc = 263, AttrIndex = 264, AttrClicksrc = 265, AttrUrltype = 266, AttrPagebar = 267,
    AttrLocal = 268, AttrRcaption = 269, AttrCurrentrcaption = 270, AttrOntext = 271, AttrOfftext = 272,
    AttrPwidth = 273, AttrNums = 274, AttrIsfront = 275, AttrNextpage = 276, AttrPrevpage = 277,
    AttrSwitchtype = 278, AttrPreviewtype = 279, AttrDatatype = 280, AttrPdfedit = 281,
    AttrPdfeditreadonly = 282, AttrIsup = 283, AttrOnscroll = 284, AttrOndelete = 285, AttrOnback = 286,
    AttrLoad = 287, AttrSavedcallback = 288, AttrIsregisterreq = 289, AttrNoleft = 290, AttrNoright = 291,
    AttrLefthref = 294, AttrLefttype = 295, AttrLeftval = 296, AttrLeftsrc = 297, AttrLeftfocussrc = 298,
    AttrRighthref = 299, AttrRighttype = 300, AttrRightval = 301, AttrRightsrc = 302,
    AttrRightfocussrc = 303, AttrLefttarget = 304, AttrRighttarget = 305, AttrBind = 306,
    AttrHreffirst = 307, AttrHreflast = 308, AttrHrefpre = 309, AttrHrefnext = 310, AttrUrl = 311,
    AttrTotalpage = 312, AttrCurpage = 313, AttrText = 314, AttrDisplay = 315, AttrSrc = 316,
    AttrCached = 317, AttrDefaultsrc = 318, AttrIsalbum = 319, AttrDefaulticon = 320, AttrColsize = 321,
    AttrIshidecaption = 322, AttrPhotoid = 323, AttrIcon = 324, AttrTipIcon = 325, AttrTipHref = 326,
    AttrDefaultricon = 327, AttrIconheight = 328, AttrIconwidth = 329, AttrRiconheight = 330,
    AttrRiconwidth = 331, AttrSndcaption = 332, AttrZebra = 333, AttrCapcolor = 334, AttrSndcapcolor = 335,
    AttrCapsize = 336, AttrSndcapsize = 337, AttrEnabled = 338, AttrCheckbox = 339, AttrLine = 340,
    AttrFilepath = 341, AttrIsfileview = 342, AttrAppId = 343, AttrPath = 344, AttrMode = 345,
    AttrQuality = 346, AttrDirectory = 347, AttrShowsplit = 348, AttrSplitcolor = 349, AttrSavealbum = 350,
    AttrFor = 351, AttrContent = 352, AttrCheckboxshowtype = 353, AttrIconvalign = 354,
    AttrRiconvalign = 355, AttrIconhref = 356, AttrIcontarget = 357, AttrSndshowtype = 358,
    AttrClickricon = 359, AttrClickicon = 360, AttrFilename = 361, AttrTb = 362, AttrCb = 363,
    AttrState = 364, AttrManual = 365, AttrRicontext = 366, AttrCoordinate = 367,
    AttrShowpagecontrol = 368, AttrDefaultbackgroundimage = 369, AttrDefaultpath = 370, AttrFilter = 371,
    AttrBehavior = 372, AttrScrolldelay = 373, AttrLoop = 374, AttrDirection = 375, AttrSelcolor = 378,
    AttrRapid = 379, AttrPreread = 380, AttrPopcap = 381, AttrButtonimg = 382, AttrButtontext = 383,
    AttrImg = 384, AttrIsshowclear = 385, AttrFullscreen = 386, AttrTitle = 387, AttrOptions = 388,
    AttrFt = 389, AttrFormat = 390, AttrSelectitem = 391, AttrPosition = 392, AttrIconopen = 393,
    AttrIconleaf = 394, AttrIconclose = 395, AttrCollapsehref = 396, AttrCollapsetarget = 397,
    AttrCollapseurltype = 398, AttrCheckboxhref = 399, AttrCheckboxtarget = 400, AttrCheckboxurltype = 401,
    AttrCollapsefilename = 402, AttrCheckboxfilename = 403, AttrShow = 404, AttrShowtype = 405,
    AttrLayout = 407, AttrCurrenticon = 408, AttrIslink = 409, AttrRelate = 410, AttrCorner = 411,
    AttrX = 412, AttrY = 413, AttrOrientation = 414, AttrFocusimage = 415, AttrFocuscolor = 416,
    AttrIcontype = 417, AttrStartcolor = 418, AttrEndcolor = 419, AttrMaxheight = 420, AttrOnload = 421,
    AttrOnloaded = 422, AttrOndestroy = 423, AttrOnstart = 424, AttrOnstop = 425, AttrOnactivate = 426,
    AttrOninactivate = 427, AttrOnpattern = 428, AttrOnaccelerate = 429, AttrShake = 430,
    AttrOnresize = 431, AttrOnpush = 432, AttrPushpage = 433, AttrMaxLength = 434, AttrHspace = 435,
    AttrVspace = 436, AttrLongdesc = 437, AttrLowsrc = 438, AttrFloat = 439, AttrUsesystemcontrol = 440,
    AttrGradually = 441, AttrShowtabpos = 442, AttrExpand = 443, AttrCaptionalign = 444,
    AttrSysbutton = 445, AttrDisfor = 446, AttrDistitle = 447, AttrTitleimage = 448,
    AttrCelltextcolor = 449, AttrPagetextcolor = 450, AttrPensize = 451, AttrPencolor = 452,
    AttrHandsignimagewidth = 453, AttrHandsignimageheight = 454, AttrLayoutclass = 455,
    AttrColorclass = 456, AttrNamearea = 457, AttrShowtitle = 458, AttrLabelformat = 459,
    AttrBackgroundcolor = 460, AttrBackgroundimg = 461, AttrSectorcolors = 462, AttrNamecolor = 463,
    AttrLabelcolor = 464, AttrPopcolor = 465, AttrIspreview = 466, AttrShowtitlex = 467,
    AttrShowtitley = 468, AttrProparea = 469, AttrXstyle = 470, AttrYstyle = 471, AttrShowaxisy = 472,
    AttrColumngap = 473, AttrColumnlabelformat = 474, AttrShowline = 475, AttrColumncolors = 476,
    AttrColumnwidth = 477, AttrPopbackcolor = 478, AttrColumnspace = 479, AttrLinecolor = 480,
    AttrColumnlabeldirection = 481, AttrAttachcol = 482, AttrCurvenodes = 483, AttrCurveline = 484,
    AttrCurvelabelformat = 485, AttrCurvecolors = 486, AttrIssatellite = 487, AttrIsline = 488,
    AttrDatabase = 489, AttrTable = 490, AttrAttachment = 491, AttrShadow = 492, AttrDim = 493,
    AttrIsneededit = 494, AttrReturnkeytype = 495, AttrReturnkeyhref = 496, AttrReturnkeytarget = 497,
    AttrReturnkeyurltype = 498, AttrFocus = 499, AttrPrompt = 500, AttrPromptcolor = 501,
    AttrInputlimit = 502, AttrSiptype = 503, AttrLicon = 504, AttrLiconhref = 505, AttrLicontarget = 506,
    AttrRicon = 507, AttrRiconhref = 508, AttrRicontarget = 509, AttrHideborder = 510, AttrMaxlength = 511,
    AttrOntextchanged = 512, AttrValidate = 513, AttrValidatemsg = 514, AttrOnl2rscroll = 515,
    AttrOnr2lscroll = 516, AttrOffsetx = 517, AttrChildwidth = 518, AttrMark = 519, AttrMarktype = 520,
    AttrHidetitle = 521, AttrIsscroll = 522, AttrShowscroll = 523, AttrDataRole = 524, AttrInnerhtml = 525,
    AttrHideicon = 526, AttrHidericon = 527, AttrBackgroundFillmode = 528, AttrTextAlign = 529,
    AttrTextValign = 530, AttrCol = 531, AttrIsbridge = 532, AttrIsanimation = 533, AttrTabtype = 534,
    AttrIsshowprompt = 535, AttrPageanimation = 536, AttrPagebackanimation = 537, AttrPagedrag = 538,
    AttrBindpage = 539, AttrIsrefresh = 540, AttrAnimation = 541, AttrListid = 542, AttrBindid = 543,
    AttrGroupid = 544, AttrCurrentcaption = 545, AttrCurrentricon = 546, AttrCurrentricontext = 547,
    AttrSelectindex = 548, AttrAdapter = 549, AttrIsbounces = 550, AttrFill = 551, AttrShade = 552,
    AttrInvertimage = 553, AttrOptiontype = 554, AttrIscollapse = 555, AttrIsshowtip = 556,
    AttrTiptext = 557, AttrKey = 558, AttrMaptype = 559, AttrIssetcenter = 560, AttrCenter = 561,
    AttrZoom = 562, AttrLongitude = 563, AttrLatitude = 564, AttrCity = 565, AttrDescription = 566,
    AttrCoortype = 567, AttrDragcaption = 568, AttrReleasecaption = 569, AttrRefreshcaption = 570,
    AttrDragicon = 571, AttrReleaseicon = 572, AttrRefreshicon = 573, AttrOntimeout = 574,
    AttrTimeout = 575, AttrTimetype = 576, AttrIsshowtitle = 577, AttrIsshowfooter = 578, AttrOktext = 579,
    AttrOkhref = 580, AttrOktarget = 581, AttrCanceltext = 582, AttrCancelhref = 583,
    AttrCanceltarget = 584, AttrMaxtime = 585, AttrShownumber = 586, AttrCheckboxLocation = 587,
    AttrIspersistnormal = 588, AttrShowrecommendapp = 589, AttrOnscrollbottom = 590, AttrOnscrolltop = 591,
    AttrMaxvalue = 592, AttrMinvalue = 593, AttrStep = 594, AttrIsshowtoast = 595, AttrIsfilter = 596,
    AttrIsshowsectionheader = 597, AttrIsshowicon = 598, AttrFootertext = 599, AttrIshidetip = 600,
    AttrIndextext = 601,

    AttrFontState = 223,   // an AttributeFont, set by the parser on runs of text
    AttrLinkRecord = 232,  // an AttributeLink, set by the parser on runs of text inside a link
    AttrFirst = 200,
    AttrLast = 601,
};
// clang-format on
